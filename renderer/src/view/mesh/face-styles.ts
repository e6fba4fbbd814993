import type { FaceStyle, ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { markStatic } from "#view/render/frame.ts";

/** The triangles of all faces that look the same: three vertices each. */
export interface StyledTriangles {
  /** Null for the faces that look like their body. */
  readonly style: FaceStyle | null;
  readonly indices: Uint32Array;
}

interface KnownGroups {
  readonly faceStyles: ResultBody["faceStyles"];
  readonly groups: readonly StyledTriangles[];
}

const knownGroups = new WeakMap<Uint32Array, KnownGroups>();

/** The body's triangles by the look of their faces, those without a look of their own first; null when none has one. */
export function facesByStyle(
  body: Pick<ResultBody, "mesh" | "faces" | "faceStyles">,
): readonly StyledTriangles[] | null {
  const { mesh, faceStyles = {} } = body;
  if (Object.keys(faceStyles).length === 0) return null;
  const known = knownGroups.get(mesh.indices);
  if (known?.faceStyles === faceStyles) return known.groups;
  const groups = groupFaces(body, faceStyles);
  knownGroups.set(mesh.indices, { faceStyles, groups });
  return groups;
}

function groupFaces(
  { mesh: { indices }, faces }: Pick<ResultBody, "mesh" | "faces">,
  faceStyles: Readonly<Record<string, FaceStyle>>,
): readonly StyledTriangles[] {
  const looks = new Map<string, { readonly style: FaceStyle | null; readonly runs: Uint32Array[] }>([
    ["", { style: null, runs: [] }],
  ]);
  for (const { key, triangleStart, triangleCount } of faces) {
    const style = faceStyles[key] ?? null;
    const look = style ? `${style.color ?? ""}|${style.material ?? ""}` : "";
    const run = indices.subarray(3 * triangleStart, 3 * (triangleStart + triangleCount));
    const group = looks.get(look);
    if (group) group.runs.push(run);
    else looks.set(look, { style, runs: [run] });
  }
  return [...looks.values()]
    .map(({ style, runs }) => ({ style, indices: markStatic(joined(runs)) }))
    .filter((group) => group.indices.length > 0);
}

function joined(runs: readonly Uint32Array[]): Uint32Array {
  const whole = new Uint32Array(runs.reduce((length, run) => length + run.length, 0));
  let end = 0;
  for (const run of runs) {
    whole.set(run, end);
    end += run.length;
  }
  return whole;
}
