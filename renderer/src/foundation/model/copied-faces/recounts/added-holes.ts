import { sameContent } from "#foundation/basics/values/same-content.ts";

import type { FeatureRecord } from "../../document/project-document.ts";
import { isHole } from "../../feature-kinds/modeling/hole.ts";

import type { LastingName, Recount } from "./recount.ts";

/** Holes that a Hole step gets besides its former ones count as further copies of these. */
export function addedHoles(previous: FeatureRecord, edited: FeatureRecord): Recount | undefined {
  if (!isHole(previous) || !isHole(edited)) return undefined;
  const [before, now] = [previous.placements, edited.placements];
  if (now.length <= before.length || !sameContent(now.slice(0, before.length), before)) return undefined;
  const copiesIn = (holes: readonly unknown[], name: LastingName): readonly LastingName[] =>
    holes.map((_, number) => ({ ...name, key: inHole(name.key, edited.id, number) }));
  return {
    copiesBefore: (name) => (inHole(name.key, edited.id, -1) === name.key ? undefined : copiesIn(before, name)),
    copiesNow: (name) => copiesIn(now, name),
  };
}

/** The name of the same face or edge in another hole. */
const inHole = (key: string, holeId: string, number: number): string =>
  key
    .split("|")
    .map((face) => {
      const [step, role, hole = "", ...rest] = face.split(":");
      return step === holeId ? [step, role, hole.replace(/^\d+/u, String(number)), ...rest].join(":") : face;
    })
    .join("|");
