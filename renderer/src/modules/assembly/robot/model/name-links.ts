/*
 * Gives each placed link a name that is not yet in `used`, and a second one to the helper link of
 * a joint kind listed in `HELPERS`.
 */
import { sanitizeRobotName, uniqueRobotName } from "../robot-names.ts";

import type { PlacedLink } from "./place-links.ts";

export interface LinkNames {
  readonly name: string;
  /** Of the link that stands between the two motions of its joint. */
  readonly helper: string | null;
}

const HELPERS: ReadonlyMap<string, string> = new Map([
  ["cylindrical", "slide"],
  ["screw", "thread"],
]);

export function nameLinks(
  placed: readonly PlacedLink[],
  used: Set<string>,
): readonly (readonly [PlacedLink, LinkNames])[] {
  return placed.map((link) => {
    const name = uniqueRobotName(sanitizeRobotName(link.label, "link"), used);
    // The root's joint is null, which is an "object" too, hence the `?.`. A cylindrical link "arm"
    // also claims "arm_slide".
    const helper = typeof link.joint === "object" ? HELPERS.get(link.joint?.kind ?? "") : undefined;
    return [link, { name, helper: helper === undefined ? null : uniqueRobotName(`${name}_${helper}`, used) }];
  });
}
