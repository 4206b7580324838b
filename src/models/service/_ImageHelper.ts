import { mobileApp } from "../../core/bridges";
import { type Class, defineMixin } from "../../core/classes";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";

/** In this order: the ampersand of an entity that was encoded twice is no part of another one. */
const ENTITIES = [
  ["&apos;", "'"],
  ["&quot;", '"'],
  ["&gt;", ">"],
  ["&lt;", "<"],
  ["&amp;", "&"],
] as const;

/** The address as browsers want it, whether or not it came that way. */
export function encodeAddress(address: string): string {
  try {
    if (decodeURIComponent(address) !== address) return address;
  } catch {
    // A percent sign of its own, as in "100% done.png".
  }
  return encodeURI(address);
}

/** The address from which the page loads a picture of a project: in full, or that of the phone app's own copy. */
export function findImage(address?: string | null, project = projectOf(null)): string {
  if (!address) return "";
  const app = page.zorvApp;
  const configuration = address.includes("://") ? undefined : app.getConfiguration?.();
  const full = (configuration?.getHostUrlByProject(project) ?? "") + address;
  return app.useBinaryFormat ? String(mobileApp()!.getImage(full)) : full;
}

/** Finds pictures whose addresses come as they were typed into the report. */
export const _ImageHelper = defineMixin(
  "zorvquib._ImageHelper",
  <S extends Class>(Super: S) =>
    class extends Super {
      getImage(address?: string | null): string {
        let cleaned = (address ?? "").replaceAll("\\", "/");
        for (const [entity, character] of ENTITIES) cleaned = cleaned.replaceAll(entity, character);
        return findImage(encodeAddress(cleaned), projectOf(this));
      }
    },
);
