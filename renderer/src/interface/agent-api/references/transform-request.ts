import { numbersIn } from "#foundation/basics/values/fields-of.ts";
import { isFiniteNumber, isRecord } from "#foundation/basics/values/value-tests.ts";
import type { BodyTransformRequest } from "#foundation/model/body-transforms/body-transforms.ts";

import type { ApiParams } from "../session/handler-context.ts";

/** The parameter `pose`: values by degree of freedom. */
export const poseRequest = (pose: ApiParams) => ({ kind: "pose", values: numbersIn(pose) }) as const;

/** The parameter `explode`, on top of a pose if there is one. */
export const explodeRequest = ({ view, step, progress }: ApiParams, pose: unknown): BodyTransformRequest => ({
  kind: "explode",
  viewId: String(view),
  ...(isFiniteNumber(step) && { step }),
  ...(isFiniteNumber(progress) && { progress }),
  ...(isRecord(pose) && { pose: poseRequest(pose).values }),
});
