import type { EvaluationResult } from "#foundation/evaluation/evaluation-result.ts";
import type { BodyMesh, ResultBody } from "#foundation/evaluation/result-body.ts";

const EMPTY_MESH: BodyMesh = {
  positions: new Float32Array(),
  normals: new Float32Array(),
  indices: new Uint32Array(),
  triangleFaces: new Uint32Array(),
};
const NO_SEGMENTS = new Float32Array();

/** Leaves out the arrays that the window got with the result before. Every result has to pass through, in order. */
export class MeshSender {
  private sent: ReadonlySet<string | undefined> = new Set();

  omitKnown(result: EvaluationResult): EvaluationResult {
    const bodies = result.bodies.map((body) =>
      body.meshId !== undefined && this.sent.has(body.meshId) ? withoutMesh(body) : body,
    );
    this.sent = new Set(result.bodies.map((body) => body.meshId));
    return { ...result, bodies };
  }
}

const withoutMesh = (body: ResultBody): ResultBody => ({
  ...body,
  meshRef: true,
  mesh: EMPTY_MESH,
  edges: body.edges.map((edge) => ({ ...edge, segments: NO_SEGMENTS })),
});

/** The window's side: puts the arrays of the result before back in. Belongs to one worker, like its sender. */
export class MeshReceiver {
  private held: ReadonlyMap<string, ResultBody> = new Map();

  refill(result: EvaluationResult): EvaluationResult {
    const bodies = result.bodies.map((body) => this.refillBody(body));
    this.held = new Map(bodies.flatMap((body) => (body.meshId === undefined ? [] : [[body.meshId, body]])));
    return { ...result, bodies };
  }

  private refillBody({ meshRef, ...body }: ResultBody): ResultBody {
    const known = meshRef && body.meshId !== undefined ? this.held.get(body.meshId) : undefined;
    if (!known) return body;
    const edges = body.edges.map((edge, index) => ({ ...edge, segments: known.edges[index]?.segments ?? NO_SEGMENTS }));
    return { ...body, mesh: known.mesh, edges };
  }
}
