/*
 * Collects the tints and accents for the bodies of a picture, and finds faces and edges by their
 * keys. Marks are stored by index, so a caller first turns a key into an index and then records
 * the mark under the body's id. The lookups that throw list some valid keys, so that the caller
 * can correct the request.
 */
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { BodyMarks, Tint } from "#foundation/viewing/raster/software-render-input.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

/**
 * The writable form of BodyMarks, kept inside this class; `of` hands it out under the plainer
 * type.
 */
interface CollectedMarks extends BodyMarks {
  tint?: Tint;
  readonly faceTints: Map<number, Tint>;
  readonly accentEdges: number[];
}

/** What stands out on the bodies of a picture, by body id. A later tint takes the place of an earlier one. */
export class SceneMarks {
  readonly #byBody = new Map<string, CollectedMarks>();

  /**
   * A body without marks gets a new empty object and no entry in the map. For others this is the
   * stored object itself, so later marks show in it.
   */
  of(bodyId: string): BodyMarks {
    return this.#byBody.get(bodyId) ?? {};
  }

  tintBody(bodyId: string, tint: Tint): void {
    this.#collected(bodyId).tint = tint;
  }

  /**
   * Kept beside the tint of the whole body and not in its place, so the order of tintBody and
   * tintFace calls doesn't matter.
   */
  tintFace(bodyId: string, face: number, tint: Tint): void {
    this.#collected(bodyId).faceTints.set(face, tint);
  }

  accentEdge(bodyId: string, edge: number): void {
    this.#collected(bodyId).accentEdges.push(edge);
  }

  /**
   * Creates the entry at the first mark; storing the same object again later changes nothing.
   */
  #collected(bodyId: string): CollectedMarks {
    const marks = this.#byBody.get(bodyId) ?? { faceTints: new Map(), accentEdges: [] };
    this.#byBody.set(bodyId, marks);
    return marks;
  }
}

const MOST_CANDIDATES = 12;

/** Its place among the body's faces, by its key or a former one; -1 for none. */
export function findFaceIndex({ faces }: ResultBody, key: string): number {
  // Present keys are searched on all faces before any former ones, so a face that now bears the
  // key wins over one that once did.
  const index = faces.findIndex((face) => face.key === key);
  return index === -1 ? faces.findIndex(({ aliases }) => aliases.includes(key)) : index;
}

export function faceIndexByKey(body: ResultBody, key: string): number {
  const index = findFaceIndex(body, key);
  if (index !== -1) return index;
  throw new ApiError("referenceNotFound", `No face "${key}" on ${body.id}`, {
    hint: "faces.list returns the face keys of a body.",
    details: { candidates: firstKeys(body.faces) },
  });
}

/**
 * Unlike faces, edges are found by their present key alone.
 */
export function edgeIndexByKey(body: ResultBody, key: string): number {
  const index = body.edges.findIndex((edge) => edge.key === key);
  if (index !== -1) return index;
  throw new ApiError("referenceNotFound", `No edge "${key}" on ${body.id}`, {
    hint: "edges.list returns the edge keys of a body.",
    details: { candidates: firstKeys(body.edges) },
  });
}

const firstKeys = (items: readonly { readonly key: string }[]): readonly string[] =>
  items.slice(0, MOST_CANDIDATES).map(({ key }) => key);
