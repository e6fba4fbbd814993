/*
 * Turns a thread.add request into a thread step. The face is resolved and must be a cylinder, its
 * measurements help to choose a size, and the missing options are filled in before the step is
 * built and appended. The answer joins the chosen size with diagnostics worked out from that same
 * step.
 */
import { round3 } from "#foundation/basics/math/round3.ts";
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { DEFAULT_THREAD_FIT, THREAD_FITS } from "#foundation/model/maker/print-fits.ts";
import {
  resolveThreadSize,
  THREAD_FAMILIES,
  threadLabel,
  type ThreadSize,
} from "#foundation/model/maker/thread-sizes.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { resolveOneFace } from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { StageWrite } from "#interface/agent-api/session/staged-write.ts";

import { threadDiagnostics } from "../thread/diagnostics.ts";
import { threadFeature, type ThreadFields } from "../thread/draft.ts";
import { suitingThread } from "../thread/sizes.ts";
import { threadCylinderInfo, type ThreadCylinder } from "../thread/thread-cylinder.ts";

import { appended, newIdentity } from "./add-step.ts";

/**
 * Returns a resolved size or throws, so the caller needs no null check. A standard family without
 * a size takes the one suiting the cylinder; a named size or a custom thread goes straight to
 * resolveThreadSize.
 */
function sizeOf(request: ApiParams, cylinder: ThreadCylinder | null): ThreadSize {
  // A missing or unknown family counts as metric.
  const family = THREAD_FAMILIES.find(({ id }) => id === request.family)?.id ?? "metric";
  const size = isString(request.size) ? request.size : "";
  // "custom" skips this branch, as it is defined by diameter and pitch and needs no designation.
  if (family !== "custom" && size === "") {
    const suiting = cylinder && suitingThread(family, cylinder);
    const found = suiting && resolveThreadSize(suiting);
    if (found) return found;
    throw new ApiError("invalidParams", "size: give a thread size (thread.sizes lists them)");
  }
  // An omitted diameter or pitch becomes NaN here, so a custom thread without them depends on
  // resolveThreadSize finding nothing.
  const resolved = resolveThreadSize({
    family,
    size,
    diameter: Number(request.diameter),
    pitch: Number(request.pitch),
  });
  if (resolved) return resolved;
  const message =
    family === "custom"
      ? "diameter and pitch are required for a custom thread"
      : `Unknown ${family} thread size "${size}"`;
  throw new ApiError("invalidParams", message, { hint: "thread.sizes lists the designations." });
}

export const stageThread =
  (context: ApiHandlerContext, request: ApiParams): StageWrite<object> =>
  (features, evaluation) => {
    const face = resolveOneFace(request.face, { features, evaluation }, "face");
    if (face.signature.surface !== "cylinder") {
      throw new ApiError("invalidParams", "face: expected a cylindrical face (a boss or a hole)", {
        hint: 'faces.list shows each face\'s surface; the selector "%CYLINDER" narrows to cylinders.',
      });
    }
    // May be null. The step can then still be made from an explicit size, but none can be chosen
    // from the cylinder, and `cylinderDiameter` is left out of the answer.
    const cylinder = threadCylinderInfo(evaluation, face);
    const resolved = sizeOf(request, cylinder);
    const { family, size, d: diameter, pitch } = resolved;
    const { length, starts, allowance } = request;
    // Becomes false without a finite allowance, and spreading false adds no field. An allowance of
    // 0 still gives an object and is kept.
    const given = isFiniteNumber(allowance) && { allowance };
    // The flags have different defaults: `flip` and `leftHanded` are on only when true is given,
    // `chamfer` and `modelled` are off only when false is given. A length that isn't of kind
    // "length" means the full face.
    const fields: ThreadFields = {
      face,
      family,
      size,
      diameter,
      pitch,
      length:
        isRecord(length) && length.kind === "length"
          ? { kind: "length", length: Number(length.length) }
          : { kind: "full" },
      flip: request.flip === true,
      leftHanded: request.leftHanded === true,
      starts: isFiniteNumber(starts) ? starts : 1,
      fit: THREAD_FITS.find(({ id }) => id === request.fit)?.id ?? DEFAULT_THREAD_FIT,
      ...given,
      chamfer: request.chamfer !== false,
      modelled: request.modelled !== false,
      keepsFlatFaces: true,
    };
    // An allowance is kept whatever the fit: it counts once the fit is "custom".
    const step = { ...threadFeature(fields, newIdentity(context, request, features, "thread", "Thread")), ...given };
    return appended(features, step, {
      size,
      label: threadLabel(resolved),
      pitch,
      ...threadDiagnostics(step, evaluation),
      ...(cylinder && { cylinderDiameter: round3(2 * cylinder.radius) }),
    });
  };
