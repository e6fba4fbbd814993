/*
 * Answers the agent's two catalogue methods, search and insert. Search turns the request into a
 * catalogue query and trims each hit. Insert downloads the part first, then hands context.write a
 * function that builds the new feature list, with a transform behind the import if a hole is
 * given. Failures of the catalogue are turned into API errors on the way, so both methods report
 * them alike.
 */
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import { withHold } from "#foundation/model/assembly/held-by.ts";
import { ApiError, type ApiErrorCode } from "#interface/agent-api/errors/api-error.ts";
import { resolveOneFace } from "#interface/agent-api/references/resolve-reference.ts";
import { assertNoFeatureErrors } from "#interface/agent-api/session/evaluation-report.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { StageWrite } from "#interface/agent-api/session/staged-write.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import { CatalogueError } from "../catalogue/catalogue-error.ts";
import { downloadPartStep, type PartDownload } from "../catalogue/download.ts";
import { cataloguePartSummary, UNKNOWN_LICENCE_NOTE, type CataloguePart } from "../catalogue/parse-part.ts";
import { FACETS, fetchCataloguePart, searchCatalogue } from "../catalogue/search.ts";
import { catalogueImportFeature, catalogueProvenance, bodiesCreatedBy } from "../import-step.ts";
import { holeAxisOfFace, placePartInHole } from "../place-in-hole.ts";

import { AGENT_PAGE_SIZE, INSERT_SPEC, SEARCH_SPEC } from "./part-specs.ts";

/**
 * Typed as a full record, so a new reason in CatalogueError doesn't compile until it has a code
 * here.
 */
const CODES: Readonly<Record<CatalogueError["reason"], ApiErrorCode>> = {
  notFound: "notFound",
  invalid: "invalidParams",
  checksum: "invalidParams",
  tooLarge: "invalidParams",
  offline: "unsupported",
  http: "unsupported",
};

/**
 * Returns never, so using it in a catch leaves the type of the awaited value unchanged.
 */
function catalogueErrorToApi(error: unknown): never {
  // Anything else, such as a programming error, passes through as it is.
  if (!(error instanceof CatalogueError)) throw error;
  const { reason, message } = error;
  const hint = "Online Parts needs internet; model a simplified stand-in and record the miss.";
  // The reason goes along in the details, because several reasons share one code: a wrong checksum
  // and a file that is too large are both invalidParams.
  throw new ApiError(CODES[reason], message, { details: { reason }, ...(reason === "offline" && { hint }) });
}

/** Without the addresses of its file and its record. */
function partSearchItem(part: CataloguePart) {
  const { id, name, stepUrl: _stepUrl, apiUrl: _apiUrl, ...others } = part;
  return { id, name, summary: cataloguePartSummary(part), ...others };
}

interface Inserted {
  readonly featureId: string;
  readonly name: string;
  readonly placementFeatureId?: string;
}

/**
 * Builds the staged write for one download. It changes nothing itself: it returns the features,
 * the touched ids, the selection and the result, or throws before there is anything to write.
 */
const stageInsert =
  (context: ApiHandlerContext, { onto, name }: ApiParams, download: PartDownload): StageWrite<Inserted> =>
  async (features, evaluation) => {
    const step = catalogueImportFeature(
      download,
      features,
      context.allocateFeatureId("import"),
      isString(name) ? name : undefined,
    );
    const result = { featureId: step.id, name: step.name };
    const selection = [{ kind: "feature", featureId: step.id }] as const;
    // Without a hole the import isn't evaluated here; the list is simply handed back with the step
    // at its end.
    if (onto === undefined) return { features: [...features, step], touched: [step.id], selection, result };

    // The face and its hole are looked up in the model as it stands, so a wrong reference fails
    // before the import is evaluated.
    const { bodyId, key: faceKey } = resolveOneFace(onto, { features, evaluation }, "onto");
    const hole = holeAxisOfFace(evaluation, { bodyId, faceKey });
    if (!hole) throw new ApiError("invalidParams", "Pick a round hole (a cylindrical face) to put the part into.");
    // The part's bodies exist only after an evaluation with the import step, and placePartInHole
    // needs them.
    const imported = await context.evaluate([...features, step]);
    assertNoFeatureErrors([step.id], imported);
    const identity = { id: context.allocateFeatureId("transform"), name: `Place ${download.part.name}` };
    const placement = placePartInHole(bodiesCreatedBy(imported, step.id), hole, identity);
    // Here a part that doesn't fit is refused altogether, whereas the user's addCataloguePart
    // still adds it, unplaced.
    if (!placement) {
      throw new ApiError("invalidParams", "The part has no round face to put into the hole.", {
        hint: "Insert it without onto and move it with feature.create kind transform.",
      });
    }
    return {
      features: [...features, step, withHold(placement, { evaluation: imported, features: [...features, step] })],
      touched: [step.id, placement.id],
      selection,
      result: { ...result, placementFeatureId: placement.id },
    };
  };

export const PART_METHODS: Readonly<Record<string, ApiMethod>> = {
  "parts.search": {
    spec: SEARCH_SPEC,
    async handler(_context: ApiHandlerContext, request) {
      const { q, page, pageSize } = request;
      // A facet may come as one value, a list or not at all: "screw" and ["screw"] both give
      // ["screw"], and a missing one gives an empty list.
      const facets = FACETS.map((facet) => [facet, [request[facet]].flat().filter(isString)]);
      const { items, ...found } = await searchCatalogue({
        ...Object.fromEntries(facets),
        q: isString(q) ? q : "",
        page: isFiniteNumber(page) ? page : 1,
        pageSize: isFiniteNumber(pageSize) ? pageSize : AGENT_PAGE_SIZE,
      }).catch(catalogueErrorToApi);
      return { ...found, items: items.map(partSearchItem) };
    },
  },
  "parts.insert": {
    spec: INSERT_SPEC,
    async handler(context: ApiHandlerContext, request) {
      // The download comes before the write, so a slow or failed one never holds up or reaches the
      // staged change. One catch serves both the record and the file.
      const download = await fetchCataloguePart(String(request.id)).then(downloadPartStep).catch(catalogueErrorToApi);
      const answer = await context.write("parts.insert", stageInsert(context, request, download));
      const { part, sha256, verified } = download;
      const { id, name, pageUrl, licence, licenceKnown } = part;
      // Warnings are keyed by feature id; this picks the one of the import step.
      const warning = answer.warnings[answer.featureId];
      return {
        ...answer,
        createdBodyIds: answer.bodies.filter(({ createdBy }) => createdBy === answer.featureId).map((body) => body.id),
        part: { id, name, pageUrl },
        provenance: catalogueProvenance(download),
        licence,
        licenceKnown,
        licenceNote: licenceKnown ? null : UNKNOWN_LICENCE_NOTE,
        sha256,
        verified,
        ...(warning !== undefined && { warnings: [warning] }),
      };
    },
  },
};
