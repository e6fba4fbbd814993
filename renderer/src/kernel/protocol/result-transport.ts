import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import { packSketch, unpackSketch, type PackedSketch } from "./packed-sketch.ts";

/** A result on its way to the window, without what the window got with the result before. */
export interface SentResult extends Omit<EvaluationResult, "sketches"> {
  /** A sketch that did not change goes as its place in the result before. */
  readonly sketches: readonly (PackedSketch | number)[];
}

const NOTHING = {
  mesh: {
    positions: new Float32Array(),
    normals: new Float32Array(),
    indices: new Uint32Array(),
    triangleFaces: new Uint32Array(),
  },
  faces: [],
  edges: [],
} satisfies Partial<ResultBody>;

/** Every result has to pass through, in order; so it does on the other side. */
export class ResultSender {
  #meshIds: ReadonlySet<string | undefined> = new Set();
  #sketches: ReadonlyMap<EvaluatedSketch, number> = new Map();

  encode(result: EvaluationResult): SentResult {
    const meshIds = this.#meshIds;
    const sketches = this.#sketches;
    this.#meshIds = new Set(result.bodies.map(({ meshId }) => meshId));
    this.#sketches = new Map(result.sketches.map((sketch, index) => [sketch, index]));
    return {
      ...result,
      bodies: result.bodies.map((body) =>
        body.meshId !== undefined && meshIds.has(body.meshId) ? { ...body, ...NOTHING, meshRef: true } : body,
      ),
      sketches: result.sketches.map((sketch) => sketches.get(sketch) ?? packSketch(sketch)),
    };
  }
}

/**
 * The window's side: puts the same arrays and records in again, so that what was made of them still holds. Belongs to
 * one worker, like its sender.
 */
export class ResultReceiver {
  #bodies: ReadonlyMap<string | undefined, ResultBody> = new Map();
  #sketches: readonly EvaluatedSketch[] = [];

  decode(sent: SentResult): EvaluationResult {
    const bodies = sent.bodies.map(({ meshRef, ...body }) => {
      const known = meshRef ? this.#bodies.get(body.meshId) : undefined;
      return known ? { ...body, mesh: known.mesh, faces: known.faces, edges: known.edges } : body;
    });
    const sketches = sent.sketches.flatMap((sketch) =>
      typeof sketch === "number" ? (this.#sketches[sketch] ?? []) : unpackSketch(sketch),
    );
    this.#bodies = new Map(bodies.map((body) => [body.meshId, body]));
    this.#sketches = sketches;
    return { ...sent, bodies, sketches };
  }
}
