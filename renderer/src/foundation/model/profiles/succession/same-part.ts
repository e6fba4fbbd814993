import type { SketchProfile } from "../sketch-profile.ts";

import type { RegionChanges } from "./region-changes.ts";

/**
 * The new regions that an old one has become, by the closed outlines around them: whatever crosses these, what lay in the
 * same ones and in no others is still the same part of the drawing. A new part belongs to an outline that was named as a
 * whole. "gone" when the outlines have no such part any more; none when that is in doubt.
 */
export function samePart(
  old: SketchProfile,
  named: ReadonlySet<string>,
  { before, after, fresh, outlinesAround }: RegionChanges,
): readonly SketchProfile[] | "gone" {
  const around = outlinesAround(old);
  if (!around) return [];
  const partOf = (region: SketchProfile) => {
    const outlines = outlinesAround(region);
    return { region, outlines, name: outlines?.join(" ") };
  };
  const [partsBefore, partsNow] = [before, after].map(({ regions }) => [...regions.values()].map(partOf));
  if (!partsBefore || !partsNow) return [];
  const isNamed = (isMeant: (outlines: readonly string[]) => boolean): boolean =>
    partsBefore.every(({ region, outlines }) => named.has(region.key) || (outlines && !isMeant(outlines)));

  const part = around.join(" ");
  const isPartNamed = isNamed((outlines) => outlines.join(" ") === part);
  const whole = around.filter((outline) => isNamed((outlines) => outlines.includes(outline)));
  const known = new Set(partsBefore.map(({ name }) => name));
  const found = partsNow.filter(({ outlines, name }) =>
    name === part ? isPartNamed : !known.has(name) && whole.some((outline) => outlines?.includes(outline)),
  );
  // What came to a part doesn't tell where the part itself is, when new curves cross that.
  if (found.every(({ name }) => name !== part) && partsNow.some(({ name }) => name === undefined)) return [];
  const regions = found.flatMap(({ region }) => (fresh.has(region) ? [region] : []));
  // Where other pieces of the same part are left, these have been named all along.
  const isGone = partsNow.every(({ name }) => name !== undefined && (isPartNamed || name !== part));
  return regions.length === 0 && isGone ? "gone" : regions;
}
