/*
 * Holds what the commands for inserting pictures share: their schema, the reading of the look, and
 * the write itself. `writePictureStep` reads the file, converts and prepares it, stores the
 * picture, and then has `create` make the step inside the write. The picture is stored ahead of
 * the step that refers to it, so a failed write has to take it back. `lookParams` leaves missing
 * or unusable values undefined for the makers of the steps to fill in.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  expectedRevisionSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { readInputFile } from "#interface/agent-api/session/host-files.ts";
import type { WriteOutcome } from "#interface/agent-api/session/staged-write.ts";

import { convertPicture } from "../convert/convert-picture.ts";
import { preparePicture, storePicture, type StoredImage } from "../pictures/image-store.ts";

import { opacitySchema } from "./feature-kinds.ts";

/** The parameters of a method that inserts a picture. */
export const pictureSchema = (
  properties: Readonly<Record<string, JsonSchema>>,
  required: readonly string[] = [],
): JsonSchema => ({
  ...objectSchema(
    {
      path: { ...nonEmptyStringSchema, description: "Headless only (filesystem.read)." },
      data: { ...nonEmptyStringSchema, description: "Base64 picture bytes." },
      fileName: nonEmptyStringSchema,
      name: nonEmptyStringSchema,
      width: positiveNumberSchema,
      rotation: numberSchema,
      opacity: opacitySchema,
      ...properties,
      expectedRevision: expectedRevisionSchema,
    },
    required,
  ),
  anyOf: [{ required: ["path"] }, { required: ["data"] }],
});

export interface GivenPicture {
  readonly picture: StoredImage;
  readonly fileName: string;
  /**
   * What the conversion has to say, or null; the image command reports it as `converted`.
   */
  readonly note: string | null;
}

/**
 * `result` holds the fields that the kind adds to the reply, beside the ids of feature and image.
 */
export interface InsertedPicture<Step extends FeatureRecord> {
  readonly step: Step;
  readonly result: object;
}

/** Appends and selects the step that `create` makes of the picture that the client names or sends. */
export async function writePictureStep<Step extends FeatureRecord>(
  context: ApiHandlerContext,
  method: string,
  params: ApiParams,
  defaultFileName: string,
  create: (
    given: GivenPicture,
    features: readonly FeatureRecord[],
    evaluation: EvaluationResult,
  ) => InsertedPicture<Step>,
): Promise<object & WriteOutcome> {
  const { bytes, fileName } = await readInputFile(context.host, params, defaultFileName);
  // Comes before the storing, so a picture that cannot be read leaves nothing to take back.
  const given = await readPicture(bytes, fileName);
  const takeBack = storePicture(given.picture);
  try {
    // The `await` matters: without it a rejected write would leave the function past the `catch`,
    // and the picture would stay stored without a step.
    return await context.write(method, (features, evaluation) => {
      const { step, result } = create(given, features, evaluation);
      return {
        features: [...features, step],
        touched: [step.id],
        selection: [{ kind: "feature", featureId: step.id }],
        result: { featureId: step.id, imageId: given.picture.id, ...result },
      };
    });
  } catch (error) {
    takeBack();
    // Passed on unchanged, so the client gets the error of the write or of `create` itself.
    throw error;
  }
}

async function readPicture(bytes: Uint8Array, fileName: string): Promise<GivenPicture> {
  try {
    const { bytes: converted, note } = await convertPicture(fileName, bytes);
    // The file name stays the one given, even where the bytes are now of another format.
    return { picture: await preparePicture(converted), fileName, note };
  } catch (error) {
    // A failure to convert or prepare is put down to the input, and its text is kept for the
    // client.
    throw new ApiError("invalidParams", errorText(error));
  }
}

/** What both kinds of step take from the parameters. */
export const lookParams = ({ name, width, rotation, opacity }: ApiParams) => ({
  name: isString(name) ? name : undefined,
  width: isFiniteNumber(width) && width > 0 ? width : undefined,
  rotation: isFiniteNumber(rotation) ? rotation : undefined,
  opacity: isFiniteNumber(opacity) ? opacity : undefined,
});
