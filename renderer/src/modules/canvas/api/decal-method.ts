/*
 * Declares the API command that puts a picture on a body face as a decal. `writePictureStep`
 * reads, converts and stores the picture and makes the write; the callback here just turns the
 * stored picture into a step. It runs inside that write, so the face is resolved against the
 * features and evaluation being written to, and an error thrown in it makes `writePictureStep`
 * take the picture back.
 */
import { defRef, flagSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { DECAL_PROJECTIONS } from "#foundation/model/feature-kinds/canvas/decal.ts";
import { imageHeightOf } from "#foundation/model/feature-kinds/canvas/placed-picture.ts";
import { resolveOneFace } from "#interface/agent-api/references/resolve-reference.ts";
import { readVec2Param } from "#interface/agent-api/references/vec2-param.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import { newDecal } from "../insert/new-steps.ts";

import { projectionSchema } from "./feature-kinds.ts";
import { lookParams, pictureSchema, writePictureStep } from "./picture-params.ts";

export const INSERT_DECAL: ApiMethod = {
  spec: {
    kind: "command",
    capability: "document.write",
    transactional: true,
    summary:
      'Puts a PNG or JPEG picture (`path` headless, or base64 `data` with `fileName`) on a body `face` as a decal, the History step `decal`: for looks only, never geometry or exports. `width` in mm (default a third of the face size; the height follows), `rotation` in degrees, `opacity` 0.05–1 (default 1), `offset` [u, v] in mm from the face centre, `projection` "planar" (along the face normal) or "cylindrical" (around a curved face, the default there), `wrap` true to continue over the neighbouring faces.',
    params: pictureSchema(
      { face: defRef("FaceInput"), offset: defRef("Vec2"), projection: projectionSchema, wrap: flagSchema },
      ["face"],
    ),
    result: "{featureId, imageId, width, height, projection, revision, committed}",
  },
  handler: (context: ApiHandlerContext, params) =>
    writePictureStep(context, "decal.insert", params, "decal.png", (given, features, evaluation) => {
      // The name goes with the id into the first argument of `newDecal`, the look into the last.
      const { name, ...look } = lookParams(params);
      const face = resolveOneFace(params.face, { features, evaluation }, "face");
      // Values that were left out reach `newDecal` as undefined, which leaves the defaults to it.
      // `wrap` is the exception: anything but true counts as false.
      const step = newDecal({ id: context.allocateFeatureId("decal"), features, name, ...given }, face, {
        ...look,
        offset: params.offset === undefined ? undefined : readVec2Param(params.offset, "offset"),
        projection: DECAL_PROJECTIONS.find((projection) => projection === params.projection),
        wrap: params.wrap === true,
      });
      // Read from the finished step, so the client also learns the width and projection that it
      // did not give.
      return { step, result: { width: step.width, height: imageHeightOf(step), projection: step.projection } };
    }),
};
