import { cross2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import type { LineCurve } from "#foundation/geometry/curves/curve.ts";

import type { SketchCurve } from "../sketch/entity-curves.ts";

import type { Region } from "./finding/nest-loops.ts";
import type { SketchProfile } from "./sketch-profile.ts";

/** By character codes, so that every thread and every computer sorts alike. */
const byCode = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0);

/** The entities on the outer loop of the region with this key. */
export const regionKeyEntities = (key: string): string[] =>
  (/^[^@#]*/.exec(key)?.[0] ?? "").split("+").filter((id) => id !== "");

/** The key of the region that these entities bound just as the others bound the one with this key, such as its copy. */
export const regionKeyWith = (entities: readonly string[], key: string): string =>
  entities.toSorted().join("+") + key.replace(/^[^@#]*/u, "");

/** The text whose letters alone are on the outer loop of the region with this key. */
export function regionKeyText(key: string): string | undefined {
  const [text, ...others] = new Set(regionKeyEntities(key).map((id) => /^(.+)\.\d+$/u.exec(id)?.[1]));
  return others.length > 0 ? undefined : text;
}

/**
 * Names every region after the entities on its outer loop, as "c1+l2". Where several share them, the sides of the lines
 * tell them apart ("@LR"), and then their places from left to right ("#0"). Sorted by key.
 */
export function assignRegionKeys(regions: readonly Region[], curves: readonly SketchCurve[]): SketchProfile[] {
  const lines = new Map<string, LineCurve>();
  for (const { id, curve } of curves) if (curve.kind === "line") lines.set(id, curve);
  const profiles: SketchProfile[] = [];
  for (const [name, sharing] of groupBy(regions, outerEntities)) {
    if (sharing.length === 1) {
      profiles.push(...sharing.map((region) => ({ key: name, ...region })));
      continue;
    }
    const beside = name.split("+").flatMap((id) => lines.get(id) ?? []);
    const sides = ({ sample }: Region): string => beside.map((line) => sideOf(line, sample)).join("");
    for (const [side, alike] of groupBy(sharing, sides)) {
      const key = side === "" ? name : `${name}@${side}`;
      const ordered = alike.toSorted((a, b) => a.sample[0] - b.sample[0] || a.sample[1] - b.sample[1]);
      ordered.forEach((region, i) => profiles.push({ key: alike.length > 1 ? `${key}#${i}` : key, ...region }));
    }
  }
  return profiles.toSorted((a, b) => byCode(a.key, b.key));
}

const outerEntities = ({ outer }: Region): string =>
  [...new Set(outer.pieces.map(({ entityId }) => entityId))].toSorted(byCode).join("+");

const sideOf = ({ a, b }: LineCurve, point: Vec2): "L" | "R" => (cross2(sub2(b, a), sub2(point, a)) >= 0 ? "L" : "R");
