/*
 * Answers questions about the API, the document, its features and the geometry of its bodies,
 * without changing anything. Features and evaluation are read through the context with the
 * client's params, so that both come from the same scope, staged or committed. Bodies, faces and
 * edges are taken from that evaluation and turned into plain descriptions. Selectors narrow faces
 * and edges when the client gives one.
 */
import { isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { withHolesOnPlane } from "#foundation/model/feature-kinds/modeling/holes/holes-on-plane.ts";
import { withPresentPlace } from "#foundation/model/references/follow-references.ts";
import { apiFeatureKindSchemas, apiMethodSpecs } from "#store/api/api-registry.ts";

import { describeApi } from "../../contract/describe-api.ts";
import { AGENT_API } from "../../contract/schema-document.ts";
import { featureParams, toEdgeDescription, toFaceDescription } from "../../references/descriptions.ts";
import { requireBody } from "../../references/resolve-reference.ts";
import { selectEdges, selectFaces } from "../../references/selectors.ts";
import { findFeature } from "../find-feature.ts";
import type { ApiHandlerContext, ApiParams } from "../handler-context.ts";
import { runningTool } from "../session-checks.ts";
import { summarizeBodies } from "../summarize-bodies.ts";

import type { SessionMethods } from "./session-method.ts";

/**
 * Errors, warnings and moved references are looked up by the feature's id in the evaluation, so
 * feature and evaluation must come from the same scope. The keys error and warning are left out
 * when there is nothing to tell.
 */
const featureSummary = (feature: FeatureRecord, { errors, warnings, movedReferences }: EvaluationResult) => {
  const { id, name, kind, suppressed } = feature;
  const error = errors[id];
  const warning = warnings[id];
  // Params are given as they lie now, not as stored: a hole placed at u 110, v 5 on a body that
  // was later shifted and turned can read u 115, v 10. A client can thus send back what it has
  // read.
  const moved = movedReferences?.[id];
  return {
    id,
    name,
    kind,
    suppressed,
    params: featureParams(withHolesOnPlane(withPresentPlace(feature, moved), moved)),
    ...(error !== undefined && { error }),
    ...(warning !== undefined && { warning }),
  };
};

/**
 * Evaluates the scope named in params first, then picks the body by id, so a staged body can be
 * found before it is committed.
 */
const namedBody = async (context: ApiHandlerContext, params: ApiParams): Promise<ResultBody> =>
  requireBody({ evaluation: await context.readEvaluation(params) }, String(params.bodyId));

export const READ_METHODS: SessionMethods = {
  "api.hello": ({ host }) => ({
    ...AGENT_API,
    server: host.server,
    capabilities: [...host.capabilities],
    units: "mm",
    featureKinds: Object.keys(apiFeatureKindSchemas()),
    methods: Object.keys(apiMethodSpecs()),
  }),
  "api.describe": (_context, { filter }) => describeApi(filter),
  "document.get"({ state, session }) {
    // Takes the state as it is at this moment and waits for nothing, so bodyCount belongs to the
    // evaluation held now, which may still trail featureCount.
    const { projectName, features, evaluation, history, kernelStatus, kernelMessage } = state();
    const { revision, transaction } = session;
    return {
      ...AGENT_API,
      projectName,
      revision,
      units: "mm",
      featureCount: features.length,
      bodyCount: evaluation.bodies.length,
      ...history,
      uiToolActive: runningTool(state()) !== undefined,
      kernel: { status: kernelStatus, message: kernelMessage },
      transaction: transaction && {
        id: transaction.id,
        label: transaction.label,
        commands: transaction.commands,
        baseRevision: transaction.baseRevision,
      },
    };
  },
  async "features.list"(context, params) {
    // The evaluation is awaited before the features are read, so the list is taken from the state
    // after the wait.
    const evaluation = await context.readEvaluation(params);
    return context.readFeatures(params).map((feature) => featureSummary(feature, evaluation));
  },
  async "feature.get"(context, params) {
    // The feature is looked up before the evaluation is awaited.
    const feature = findFeature(context.readFeatures(params), String(params.featureId));
    return featureSummary(feature, await context.readEvaluation(params));
  },
  "bodies.list": async (context, params) => summarizeBodies((await context.readEvaluation(params)).bodies),
  "body.get": async (context, params) => summarizeBodies([await namedBody(context, params)])[0],
  async "faces.list"(context, params) {
    const body = await namedBody(context, params);
    // Without a selector the client gets every face of the body, in the body's own order.
    const faces = isString(params.select) ? selectFaces(body, params.select) : body.faces;
    // Face descriptions also draw on the features, which edge descriptions do without.
    const features = context.readFeatures(params);
    return faces.map((face) => toFaceDescription(body, face, features));
  },
  async "edges.list"(context, params) {
    const body = await namedBody(context, params);
    const edges = isString(params.select) ? selectEdges(body, params.select) : body.edges;
    return edges.map((edge) => toEdgeDescription(body, edge));
  },
};
