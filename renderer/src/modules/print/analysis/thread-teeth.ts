import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { creatingFeatureOf } from "#foundation/model/references/topology-keys.ts";

import type { Facets } from "./facets.ts";
import type { PrintBodyInput } from "./print-body-input.ts";

/** Of the least wall, straight across a flank. With filament this passes the pitches that the Thread tool calls printable. */
const LEAST_TOOTH = 0.5;

/** Up to M16. */
const WIDEST_FLANK_MM = 1.25;

const isOfThread = (faceKey: string): boolean => /:thread(?:[:#]|$)/u.test(faceKey);
/** Gears are made of flanks, which the involute and the line below it may leave very narrow. */
const isOfTooth = (faceKey: string): boolean => isOfThread(faceKey) || /:flank(?:[:#]|$)/u.test(faceKey);

/** The faces that are meant and those beside them; beyond a crest or a chamfer also the next. */
function near({ faces, edges }: PrintBodyInput, isMeant: (faceKey: string) => boolean): ReadonlySet<number> {
  const found = new Set([...faces.keys()].filter((face) => isMeant(faces[face]?.key ?? "")));
  const isEdgeNear = new Uint8Array(edges.length);
  for (const reaches of [() => true, (surface: string) => surface === "cylinder" || surface === "cone"]) {
    for (const face of found) {
      const { surface = "", edgeIndices = [] } = faces[face] ?? {};
      if (isMeant(faces[face]?.key ?? "") || reaches(surface)) for (const edge of edgeIndices) isEdgeNear[edge] = 1;
    }
    for (const [face, { edgeIndices }] of faces.entries()) {
      if (edgeIndices.some((edge) => isEdgeNear[edge] === 1)) found.add(face);
    }
  }
  return found;
}

/** The faces of a body's teeth, with the crests, ends and chamfers beside them. */
export const toothFaces = (body: PrintBodyInput): ReadonlySet<number> => near(body, isOfTooth);

/** The first triangle of a face, and how many it has. */
export type TriangleRange = readonly [start: number, count: number];

/** The flanks of threads that reach out so little that each layer holds the next. */
export function selfSupportingFlanks({
  faces,
  edges,
}: Pick<ResultBody, "faces" | "edges"> | PrintBodyInput): readonly TriangleRange[] {
  return faces.flatMap(({ key, area, edgeIndices, triangleStart, triangleCount }) => {
    if (!isOfThread(key)) return [];
    const outline = edgeIndices.reduce((sum, edge) => sum + (edges[edge]?.length ?? 0), 0);
    return (2 * area) / outline <= WIDEST_FLANK_MM ? [[triangleStart, triangleCount] as const] : [];
  });
}

/** Facets of which some look nowhere, so that they neither overhang nor lie on the plate. */
export function withoutFacing(facets: Facets, ranges: readonly TriangleRange[]): Facets {
  if (ranges.length === 0) return facets;
  const normals = facets.normals.slice();
  for (const [start, count] of ranges) normals.fill(0, 3 * start, 3 * (start + count));
  return { ...facets, normals };
}

/** Tells the teeth of threads, which taper to next to nothing and print all the same, from walls. */
export class ThreadTeeth {
  readonly #body: PrintBodyInput;
  readonly #nearby: ReadonlySet<number>;
  /** The thickest place of each thread's teeth that is still thinner than a wall may be. */
  readonly #teeth = new Map<string, number>();

  constructor(body: PrintBodyInput) {
    this.#body = body;
    this.#nearby = near(body, isOfThread);
  }

  /**
   * The thread whose tooth is this thick between two faces. A wall beside a thread is none: it has a face that doesn't
   * touch the thread.
   */
  between(faceA: number, faceB: number, thickness: number): string | null {
    if (!this.#nearby.has(faceA) || !this.#nearby.has(faceB)) return null;
    const flanks = [faceA, faceB].map((face) => this.#body.faces[face]?.key ?? "").filter(isOfThread);
    if (flanks[0] === undefined) return null;
    const thread = creatingFeatureOf(flanks[0]);
    if (flanks.length === 2) this.#teeth.set(thread, Math.max(thickness, this.#teeth.get(thread) ?? 0));
    return thread;
  }

  isPrintable(thread: string, minWallMm: number): boolean {
    return (this.#teeth.get(thread) ?? Infinity) >= LEAST_TOOTH * minWallMm;
  }
}
