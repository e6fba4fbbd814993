import { vecCross, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { scanStepFile } from "#foundation/formats/step/scan-step-file.ts";
import {
  allRefsOf,
  numberOf,
  recordsOfType,
  refOf,
  refsOf,
  type StepParameter,
  type StepParameters,
  type StepRecord,
} from "#foundation/formats/step/step-record.ts";

type Records = ReadonlyMap<number, StepRecord>;

const DOWN_TO_VERTICES = ["FACE_BOUND", "FACE_OUTER_BOUND", "EDGE_LOOP", "VERTEX_LOOP", "ORIENTED_EDGE", "EDGE_CURVE"];
const GEOMETRY = ["OFFSET_SURFACE", "TOROIDAL_SURFACE", "AXIS2_PLACEMENT_3D", "CARTESIAN_POINT", "DIRECTION"];
const WANTED = new Set(["ADVANCED_FACE", "VERTEX_POINT", ...DOWN_TO_VERTICES, ...GEOMETRY]);

/**
 * The file with the offsets of mirrored tori on their right side, or nothing where it has none. The library's tori may
 * have left-handed axes, a file's can't. Its writer allows for that in a face on the torus, but not in one on an offset
 * of it, as inside the tight corner of a shell. Curves on such a surface stay mirrored, so the file should have none.
 */
export function turnMirroredOffsets(text: string): string | undefined {
  if (!text.includes("OFFSET_SURFACE")) return undefined;
  const { records } = scanStepFile(text, WANTED);
  const turned = new Set<number | undefined>();
  for (const { id, values } of recordsOfType(records.values(), ["ADVANCED_FACE"])) {
    const [, bounds, surface] = values;
    if (isOnOtherSide(records, surface, refsOf(bounds))) turned.add(id).add(refOf(surface));
  }
  if (turned.size === 0) return undefined;
  return text.replaceAll(/^#(\d+) = (ADVANCED_FACE|OFFSET_SURFACE)[^;]*/gmu, (record, id, type) => {
    if (!turned.has(Number(id))) return record;
    // The surface's normal is the other way round than the library had it; the face's own must stay.
    if (type === "ADVANCED_FACE") return record.replace(/\.[TF]\./u, (sense) => (sense === ".T." ? ".F." : ".T."));
    return record.replace(/(#\d+\s*,\s*)(-?)/u, (_, basis, minus) => `${basis}${minus ? "" : "-"}`);
  });
}

/** Whether the surface is an offset of a torus, and the face's vertices lie where the opposite offset would be. */
function isOnOtherSide(records: Records, surface: StepParameter | undefined, bounds: readonly number[]): boolean {
  const read = (value: StepParameter | undefined, type: string): StepParameters =>
    records.get(refOf(value) ?? 0)?.parts.get(type) ?? [];
  const vector = (value: StepParameter | undefined, type: string): Vec3 => {
    const [x = 0, y = 0, z = 0] = [read(value, type)[1]].flat().map(numberOf);
    return [x, y, z];
  };
  const [, basis, distance] = read(surface, "OFFSET_SURFACE");
  const [, placement, ...radii] = read(basis, "TOROIDAL_SURFACE");
  const [offset, major, minor] = [distance, ...radii].map(numberOf);
  const vertex = offset === undefined ? undefined : firstVertex(records, bounds);
  if (!vertex || offset === undefined || major === undefined || minor === undefined) return false;

  const [, centre, direction] = read(placement, "AXIS2_PLACEMENT_3D");
  const arm = vecSub(vector(vertex[1], "CARTESIAN_POINT"), vector(centre, "CARTESIAN_POINT"));
  const axis = vector(direction, "DIRECTION");
  const fromCore = Math.hypot(vecLength(vecCross(arm, axis)) - major, vecDot(arm, axis));
  return Math.abs(fromCore - (minor - offset)) < Math.abs(fromCore - (minor + offset));
}

function firstVertex(records: Records, ids: readonly number[]): StepParameters | undefined {
  for (const record of ids.flatMap((id) => records.get(id) ?? [])) {
    const vertex = record.parts.get("VERTEX_POINT") ?? firstVertex(records, allRefsOf(record));
    if (vertex) return vertex;
  }
  return undefined;
}
