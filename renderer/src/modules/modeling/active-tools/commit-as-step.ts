import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ToolCommitContext } from "#store/document/tool-services.ts";

/** Makes a step of the History of what the preview showed, and selects it. */
export function commitAsStep(preview: FeatureRecord, label: string, context: ToolCommitContext): void {
  const step = { ...preview, ...context.identify(preview.kind, label) };
  context.commitFeature(step, [{ kind: "feature", featureId: step.id }]);
}
