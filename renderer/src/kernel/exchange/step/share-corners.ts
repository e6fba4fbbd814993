import { scanStepFile } from "#foundation/formats/step/scan-step-file.ts";
import { recordsOfType, refOf, refsOf, valuesIn } from "#foundation/formats/step/step-record.ts";

const BORDERS = ["FACE_BOUND", "FACE_OUTER_BOUND"];
const WANTED = new Set([
  "ADVANCED_FACE",
  "EDGE_LOOP",
  "ORIENTED_EDGE",
  "EDGE_CURVE",
  "VERTEX_POINT",
  "CARTESIAN_POINT",
  ...BORDERS,
]);

/**
 * The file with one corner wherever two borders of a face meet in one. The library's writer gives each border a corner of
 * its own there, which leaves two borders that cross in the eyes of many a reader.
 */
export function shareCorners(text: string): string {
  const { records } = scanStepFile(text, WANTED);
  const valuesOf = valuesIn(records);
  const twins = new Map<number, number>();
  const sharedBy = (corner: number): number => {
    const twin = twins.get(corner);
    return twin === undefined ? corner : sharedBy(twin);
  };
  const cornersOf = (border: number): readonly number[] =>
    refsOf(valuesOf(refOf(valuesOf(border, BORDERS)?.[1]), ["EDGE_LOOP"])?.[1]).flatMap((oriented) => {
      const [, start, end] = valuesOf(refOf(valuesOf(oriented, ["ORIENTED_EDGE"])?.[3]), ["EDGE_CURVE"]) ?? [];
      return [start, end].flatMap((corner) => refOf(corner) ?? []);
    });
  for (const { values } of recordsOfType(records.values(), ["ADVANCED_FACE"])) {
    const borders = refsOf(values[1]);
    if (borders.length < 2) continue;
    const byPlace = new Map<string, number>();
    for (const corner of new Set(borders.flatMap(cornersOf))) {
      const place = JSON.stringify(valuesOf(refOf(valuesOf(corner, ["VERTEX_POINT"])?.[1]), ["CARTESIAN_POINT"])?.[1]);
      const [first, second] = [sharedBy(byPlace.get(place) ?? corner), sharedBy(corner)];
      if (first !== second) twins.set(Math.max(first, second), Math.min(first, second));
      byPlace.set(place, corner);
    }
  }
  // What lies between two corners that are one is too short to be read as anything but a whole circle.
  const gone = new Set<number | undefined>();
  for (const { id, values } of recordsOfType(records.values(), ["EDGE_CURVE"])) {
    const [start, end] = [refOf(values[1]) ?? 0, refOf(values[2]) ?? 0];
    if (start !== end && sharedBy(start) === sharedBy(end)) gone.add(id);
  }
  const isGone = (oriented: string): boolean =>
    gone.has(refOf(valuesOf(Number(oriented.slice(1)), ["ORIENTED_EDGE"])?.[3]));
  return text
    .replaceAll(/^#\d+ = EDGE_CURVE[^;]*/gmu, (record) =>
      record.replaceAll(/(?<=,\s*#)\d+/gu, (corner) => String(sharedBy(Number(corner)))),
    )
    .replaceAll(/(?<=^#\d+ = EDGE_LOOP\([^(]*\()[^)]*/gmu, (edges) =>
      edges
        .split(/\s*,\s*/u)
        .filter((edge) => !isGone(edge.trim()))
        .join(","),
    );
}
