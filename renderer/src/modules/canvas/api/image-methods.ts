/*
 * Declares two API commands for reference images: one inserts a picture on a plane, the other
 * scales an image by a known distance. Inserting leaves the picture and the write to
 * `writePictureStep` and supplies the step; calibrating finds an existing step and replaces it
 * within its own write. Both resolve their references inside the write callback, from the features
 * and evaluation handed to it. Input that does not fit is answered with an `ApiError` that names
 * the parameter or the step.
 */
import {
  defRef,
  expectedRevisionSchema,
  listSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { isFiniteNumber, isRecord, isVec3 } from "#foundation/basics/values/value-tests.ts";
import { imageHeightOf } from "#foundation/model/feature-kinds/canvas/placed-picture.ts";
import { isReferenceImage } from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import { constructionRefOf } from "#foundation/model/references/construction-refs.ts";
import { planeCoordinates, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { isPrincipalPlane, type PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { resolveOneFace, type ReferenceScope } from "#interface/agent-api/references/resolve-reference.ts";
import { readVec2Param } from "#interface/agent-api/references/vec2-param.ts";
import { findFeature } from "#interface/agent-api/session/find-feature.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import { newReferenceImage } from "../insert/new-steps.ts";
import { calibrateImage, placedImageFrame } from "../placement/image-placement.ts";

import { lookParams, pictureSchema, writePictureStep } from "./picture-params.ts";

export const INSERT_IMAGE: ApiMethod = {
  spec: {
    kind: "command",
    capability: "document.write",
    transactional: true,
    summary:
      "Inserts a picture (`path` headless, or base64 `data` with `fileName`) as a reference image to trace over: the History step `referenceImage` on a plane. PNG and JPEG are used as they are; TIFF and camera RAW (its JPEG preview) are converted everywhere, BMP, GIF, ICO, WebP and the first page of a PDF only in the application, and the result then says `converted`. `center` [u, v] in the plane frame, `width` in mm (default: the longer side 100 mm; the height follows the aspect ratio), `rotation` in degrees, `opacity` 0.05–1 (default 0.6). The picture is stored in the project file.",
    params: pictureSchema({
      plane: {
        type: "object",
        description:
          'A world plane {kind: "plane", plane: "XY"|"XZ"|"YZ", offset}, a planar face {kind: "face", face: FaceInput} or a construction plane {kind: "construction", featureId}; default XY.',
      },
      center: defRef("Vec2"),
    }),
    result: "{featureId, imageId, pixelWidth, pixelHeight, width, height, converted?, revision, committed}",
  },
  handler: (context: ApiHandlerContext, params) =>
    writePictureStep(context, "image.insert", params, "image.png", (given, features, evaluation) => {
      const { name, ...look } = lookParams(params);
      // `given` carries the stored picture and its file name into the step. A centre that was left
      // out stays undefined, so that `newReferenceImage` can choose one.
      const step = newReferenceImage(
        { id: context.allocateFeatureId("referenceImage"), features, name, ...given },
        {
          ...look,
          plane: readPlaneParam(params.plane, { features, evaluation }),
          center: params.center === undefined ? undefined : readVec2Param(params.center, "center"),
        },
      );
      const { pixelWidth, pixelHeight, width } = step;
      // The field is missing, not null, when the picture was used as it is, so its presence alone
      // tells the client of a conversion.
      const converted = given.note === null ? {} : { converted: given.note };
      return { step, result: { pixelWidth, pixelHeight, width, height: imageHeightOf(step), ...converted } };
    }),
};

/**
 * Turns the client's plane into the reference that the step stores. Just a missing value stands
 * for XY; an unknown kind is refused, so a typing error does not put the picture on the default
 * plane.
 */
function readPlaneParam(value: unknown, scope: ReferenceScope): PlaneRef {
  if (value === undefined) return { kind: "plane", plane: "XY", offset: 0 };
  if (!isRecord(value)) throw new ApiError("invalidParams", "plane: expected an object");
  const { kind, plane, offset, featureId } = value;
  if (kind === "plane") {
    if (!isPrincipalPlane(plane)) throw new ApiError("invalidParams", 'plane.plane: expected "XY", "XZ" or "YZ"');
    // The offset is optional: {kind: "plane", plane: "XZ"} gives the XZ plane at 0.
    return { kind, plane, offset: isFiniteNumber(offset) ? offset : 0 };
  }
  if (kind === "face") {
    const face = resolveOneFace(value.face, scope, "plane.face");
    // A picture needs a flat frame, so a cylindrical face is refused even though it was found.
    if (face.signature.surface === "plane") return { kind, face };
    throw new ApiError("invalidParams", "plane.face: expected a planar face");
  }
  if (kind === "construction") {
    const datum = constructionRefOf(scope.evaluation, String(featureId));
    // A construction reference without a frame is no plane. It gets the same answer as an unknown
    // id, with a hint where to look.
    if (datum && "frame" in datum) return datum;
    const hint = "datums.list lists the construction planes.";
    throw new ApiError("notFound", `No construction plane "${String(featureId)}"`, { hint });
  }
  throw new ApiError("invalidParams", 'plane.kind: expected "plane", "face" or "construction"');
}

/**
 * Two numbers are plane coordinates, three a point in the world; `readPlanePoint` tells them
 * apart.
 */
const pointSchema = { ...listSchema(numberSchema, 2), maxItems: 3 };

export const CALIBRATE_IMAGE: ApiMethod = {
  spec: {
    kind: "command",
    capability: "document.write",
    transactional: true,
    summary:
      "Scales a reference image so that points `a` and `b` (plane [u, v], or world [x, y, z] projected onto its plane) are `distance` mm apart; it scales about `a`.",
    params: objectSchema(
      {
        featureId: nonEmptyStringSchema,
        a: pointSchema,
        b: pointSchema,
        distance: positiveNumberSchema,
        expectedRevision: expectedRevisionSchema,
      },
      ["featureId", "a", "b", "distance"],
    ),
    result: "{featureId, center, width, revision, committed}",
  },
  handler: (context: ApiHandlerContext, { featureId, a, b, distance }) =>
    context.write("image.calibrate", (features, evaluation) => {
      const image = findFeature(features, String(featureId));
      // The id may belong to any kind of step, so the message names the kind that was found.
      if (!isReferenceImage(image)) {
        throw new ApiError("invalidParams", `"${image.name}" is a ${image.kind}, not an image`);
      }
      // Needed before the points are read, since world points are projected onto this plane.
      const frame = placedImageFrame(image, evaluation);
      if (!frame) throw new ApiError("featureFailed", "The image plane cannot be resolved");
      // With `a` at [0, 0], `b` at [50, 0] and a distance of 100 the factor is 2: a width of 80
      // becomes 160, and a centre at [10, 0] moves to [20, 0], because `a` stays in place.
      const calibrated = calibrateImage(
        image,
        readPlanePoint(a, "a", frame),
        readPlanePoint(b, "b", frame),
        Number(distance),
      );
      // Two equal points give no length to scale from, so there is no factor and nothing is
      // written.
      if (!calibrated) throw new ApiError("invalidParams", "Give two different points and a distance above 0");
      // The step is replaced at its place in the list, with its id and its other fields kept; the
      // other steps stay the same objects.
      return {
        features: features.map((step) => (step === image ? { ...image, ...calibrated } : step)),
        touched: [image.id],
        result: { featureId: image.id, ...calibrated },
      };
    }),
};

/**
 * A point off the plane counts as its projection, so a corner picked on a body in front of the
 * image can serve as well. Anything but three numbers is left to `readVec2Param`, which gets the
 * name of the parameter.
 */
function readPlanePoint(value: unknown, name: string, frame: PlaneFrame): Vec2 {
  if (!isVec3(value)) return readVec2Param(value, name);
  const { u, v } = planeCoordinates(frame, value);
  return [u, v];
}
