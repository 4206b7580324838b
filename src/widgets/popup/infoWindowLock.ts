/** An information window closes by itself unless something in it holds a lock. */

interface Unit {
  parent?: any;
}

export function setInfoWindowLock(unit: Unit | null | undefined, holder: object, isOn: boolean): void {
  for (let at: any = unit; at; at = at.parent) {
    if (at.scriptClass !== "zorvquib.DocInfoWindow") continue;
    if (isOn) at.registerLock(holder);
    else at.releaseLock(holder);
    return;
  }
}
