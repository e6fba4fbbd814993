/*
 * Serves the part library to API callers: one query that lists the tables, and one command that
 * turns a library entry into a model step. For an insert, the entry decides the feature kind, the
 * request is narrowed to the parameters that entry can use, and buildGeneratorFeature makes the
 * step that goes to `appended`. All of that runs inside the callback given to context.write,
 * because the step is built from the features and evaluation handed over there.
 */
import {
  nonEmptyStringSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import { FASTENER_THREADS } from "#foundation/model/feature-kinds/maker/standard-parts.ts";
import { POCKET_FITS } from "#foundation/model/maker/print-fits.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { QUERY, TRANSACTIONAL_COMMAND } from "#store/api/method-kinds.ts";

import type { PartParams } from "../generator/part-kind.ts";
import { GENERATOR_KINDS, PART_KINDS } from "../generator/part-kinds.ts";
import { LIBRARY_PARTS, libraryParams, libraryPartOf, type LibraryPart } from "../part-library/library-parts.ts";

import { appended, NEW_STEP_PARAMS } from "./add-step.ts";
import { buildGeneratorFeature } from "./build-generator-feature.ts";
import { PLACEMENT_ARGUMENTS } from "./shared-params.ts";

/**
 * Values the caller gave are spread last, so they win over what libraryParams supplies. Undefined
 * ones are filtered out first; otherwise an omitted `fit` would overwrite a default with
 * undefined. A size or length of the wrong type is passed on as undefined, as if it had been left
 * out.
 */
function paramsOf(part: LibraryPart, { size, length, thread, fit, depth, screwLength }: ApiParams): PartParams {
  // Arguments that belong to another sort of part are dropped without an error: a nut asked for
  // with `thread` "modelled" and `depth` 4 keeps only the thread, and a washer keeps neither.
  const own = part.kind === "partPocket" ? { fit, depth, screwLength } : part.part === "washer" ? {} : { thread };
  return {
    ...libraryParams(part, isString(size) ? size : undefined, isFiniteNumber(length) ? length : undefined),
    ...Object.fromEntries(Object.entries(own).filter(([, value]) => value !== undefined)),
  };
}

export const LIBRARY_METHODS: Readonly<Record<string, ApiMethod>> = {
  "library.list": {
    spec: {
      ...QUERY,
      summary:
        "The part library: ISO 4032 nuts, ISO 4762 screws (and lengths), ISO 7089 washers, heat-set insert, magnet, nut-trap and screw pockets with their sizes, pocket fits and the generator defaults.",
      params: objectSchema({}),
      result: "{parts: [{part, label, kind, sizes}], pocketFits, generators}",
    },
    // `tables` is spread last, so a field in it named like one above would replace it.
    handler: () => ({
      parts: LIBRARY_PARTS.map(({ part, name, standard, kind, sizes, tables }) => ({
        part,
        label: standard === undefined ? name : `${name} (${standard})`,
        kind,
        sizes,
        ...tables,
      })),
      pocketFits: POCKET_FITS,
      generators: Object.fromEntries(GENERATOR_KINDS.map((kind) => [kind, PART_KINDS[kind].defaults])),
    }),
  },
  "library.insert": {
    spec: {
      ...TRANSACTIONAL_COMMAND,
      summary:
        "Inserts a standard part (generated, editable): `nut` (ISO 4032), `screw` (ISO 4762, `length`), `washer` (ISO 7089) as a body (`thread`: cosmetic | modelled | none; a modelled thread has the FDM `normal` print fit of thread.add, so a library nut fits a thread.add bolt), or a pocket `heatSetInsert`, `magnet`, `nutTrap`, `screwClearance` cut into the face's body (`fit`, `depth`, `screwLength`).",
      params: objectSchema(
        {
          part: { enum: LIBRARY_PARTS.map(({ part }) => part) },
          size: nonEmptyStringSchema,
          length: positiveNumberSchema,
          thread: { enum: FASTENER_THREADS },
          fit: { enum: POCKET_FITS.map(({ id }) => id) },
          depth: positiveNumberSchema,
          screwLength: positiveNumberSchema,
          ...PLACEMENT_ARGUMENTS,
          ...NEW_STEP_PARAMS,
        },
        ["part"],
      ),
      result: "{featureId, kind, name, part, size, revision, committed}",
    },
    handler: (context: ApiHandlerContext, request) =>
      context.write("library.insert", (features, evaluation) => {
        const part = libraryPartOf(request.part);
        // The full request goes along beside the narrowed parameters because it still holds the
        // placement and new-step arguments, which paramsOf leaves out.
        const step = buildGeneratorFeature(context, part.kind, request, paramsOf(part, request), {
          features,
          evaluation,
        });
        // The size is read from the finished step, so a caller who gave none learns which one was
        // used.
        return appended(features, step, { part: part.part, size: step.size });
      }),
  },
};
