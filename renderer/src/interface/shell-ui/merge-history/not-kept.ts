import { countsText, type Count } from "#foundation/basics/text/count-text.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { isImportFeature } from "#foundation/model/provenance/body-credits.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";

const lossesOfModules = new Set<() => Count>();

/** For what a module ties to bodies, but keeps beside the document. */
export const registerMergeLoss = (loss: () => Count): void => void lossesOfModules.add(loss);

type EvaluatedSketches = Pick<EvaluationResult, "sketches">;

/** What a merge loses although no body was made of it; empty when there is nothing. */
export function notKeptText(features: readonly FeatureRecord[], { sketches }: EvaluatedSketches): string {
  const active = features.filter(({ suppressed }) => !suppressed);
  // Sketches bring their planes along.
  const sketchPlanes = new Set(
    active.filter(isSketchFeature).map(({ plane }) => (plane.kind === "construction" ? plane.featureId : "")),
  );
  const count = (kind: string): number =>
    active.filter((feature) => feature.kind === kind && !sketchPlanes.has(feature.id)).length;
  const sources = active.filter((feature) => isImportFeature(feature) && feature.provenance);
  const drawnThreads = active.filter(({ kind, modelled }) => kind === "thread" && modelled === false);
  // Mirrors and patterns make them, and they have no steps of their own.
  const stepIds = new Set(features.map(({ id }) => id));
  const copies = sketches.filter(({ featureId }) => !stepIds.has(featureId));
  return countsText([
    [features.length - active.length, "suppressed step"],
    [copies.length, "copied sketch", "copied sketches"],
    [count("constructionPlane"), "construction plane"],
    [count("constructionAxis"), "construction axis", "construction axes"],
    [count("referenceImage"), "reference image"],
    [count("decal"), "decal"],
    [drawnThreads.length, "cosmetic thread"],
    // By which the bill of materials calls them.
    [count("fastener"), "designation of a standard part", "designations of standard parts"],
    [sources.length, "source and licence", "sources and licences"],
    ...[...lossesOfModules].map((loss) => loss()),
  ]);
}
