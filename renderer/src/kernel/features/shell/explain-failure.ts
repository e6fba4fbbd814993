import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";

import { losesWall } from "./checks/room-for-walls.ts";
import type { ShellJob } from "./shell-job.ts";
import { withoutFaces } from "./without-faces.ts";

/** In millimetres: walls that fit into anything worth hollowing. Beside free-form faces thinner ones may still fail. */
const THIN = 0.4;
const THINNEST = 0.1;
const EXPLAINING_LIMIT_MS = 20_000;
/** Whoever waited that long for the failure wouldn't wait twice as long again to have it explained. */
const LONG_MS = 1000;
const TOO_LONG_MS = 5000;
/** What can be taken off at all takes less than a second. */
const PART_OF_WORK = 0.1;

interface Failure {
  readonly error: FeatureError;
  readonly tookMs: number;
}

/** Null where it can't be hollowed. */
type Hollow = (job: ShellJob) => Promise<unknown>;

/** Ends the step, with advice that was tried. */
export async function explainFailure(job: ShellJob, { error, tookMs }: Failure, hollow: Hollow): Promise<never> {
  const { context, request, options } = job;
  const { thickness, outward } = options;
  if (request.thicknesses.size > 0 || thickness <= THINNEST) throw error;
  const isTooThick = !outward && losesWall(context, request, thickness);
  if (!outward && !isTooThick) await failForRoundings(job, hollow);
  if (tookMs > TOO_LONG_MS) throw new FeatureError(`${error.message}, or open other faces`, error.refs);
  if (tookMs > LONG_MS && isTooThick) throw error;
  // Along some faces the library never comes back, and the step has failed anyway.
  context.clock.limit(EXPLAINING_LIMIT_MS, "try a thinner wall");
  const thin = { ...job, options: { ...options, thickness: thickness > THIN ? THIN : THINNEST } };
  if (await hollow(thin)) throw error;
  return context.fail(
    "Shell failed: the kernel can't build walls along these faces, however thin; open other faces, or shape the sides another way",
  );
}

/** Ends the step if the body can be hollowed without the roundings that run into open faces. */
async function failForRoundings(job: ShellJob, hollow: Hollow): Promise<void> {
  const { context, state, body, request, options } = job;
  const { solid, openFaces } = request;
  const { faceEdges, edgeFaces } = context.topologyOf(solid.shape);
  const smooth = [...openFaces]
    .flatMap((face) => faceEdges[face] ?? [])
    .filter((edge) => convexityOfEdge(context, solid, edge) === "smooth");
  const roundings = new Set(smooth.flatMap((edge) => edgeFaces[edge] ?? []).filter((face) => !openFaces.has(face)));
  if (roundings.size === 0) return;
  const bare = await withoutFaces(context, state, request, roundings, options.featureId, PART_OF_WORK);
  if (!bare || !(await hollow({ ...job, request: bare }))) return;
  const faceKeys = [...roundings].flatMap((face) => solid.faces[face]?.key ?? []);
  context.fail(
    "Shell failed: walls can't follow the highlighted roundings where they run into an open face; hollow the body without them",
    { bodyId: body.id, faceKeys },
  );
}
