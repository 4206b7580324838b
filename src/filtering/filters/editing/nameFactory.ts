/** The names of the dynamic conditions, which all filter trees of the page share. */
interface Named {
  destroyed?: boolean | undefined;
}

export const nameFactory = {
  counter: 1,
  /** Name → the node that has it. */
  names: Object.create(null) as Record<string, Named>,

  clear(): void {
    nameFactory.names = Object.create(null);
    nameFactory.resetCounter();
  },

  resetCounter(): void {
    nameFactory.counter = 1;
  },

  /** A node that has gone with the group around it leaves its name to others. */
  isNameExist: (name: string): boolean => !!nameFactory.names[name] && !nameFactory.names[name].destroyed,

  setName(name: string, node: Named): void {
    nameFactory.names[name] = node;
  },

  changeName(name: string, newName: string, node: Named): void {
    nameFactory.removeName(name);
    nameFactory.setName(newName, node);
  },

  /** The first free name with a number. */
  getNewName(node: Named, prefix = "", suffix = ""): string {
    const next = () => `${prefix}${nameFactory.counter}${suffix}`;
    while (nameFactory.isNameExist(next())) nameFactory.counter++;
    const name = next();
    nameFactory.counter++;
    nameFactory.setName(name, node);
    return name;
  },

  /** The next new name takes the lowest free number. */
  removeName(name: string): void {
    delete nameFactory.names[name];
    nameFactory.resetCounter();
  },
};
