import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import type { SketchEntity, TextEntity } from "#foundation/model/sketch/sketch.ts";

/** The sketch of a text, and what it stands in. */
interface TextScope {
  readonly featureId: string;
  readonly features: readonly FeatureRecord[];
  readonly evaluation: EvaluationResult;
}

/** Answers the outline of a text's letters. */
export type TextOutliner = (text: TextEntity, scope: TextScope) => Promise<string>;

let outliner: TextOutliner | undefined;

/** The sketching module brings it, with the fonts. */
export function setTextOutliner(outlineOf: TextOutliner): void {
  outliner = outlineOf;
}

/** Clients change what a text says and send its former letters back with it: these are drawn anew. */
export async function withRedrawnTexts(
  edited: FeatureRecord,
  former: FeatureRecord,
  scope: Omit<TextScope, "featureId">,
): Promise<FeatureRecord> {
  if (!isSketchFeature(edited) || !isSketchFeature(former) || !outliner) return edited;
  const outlineOf = outliner;
  const redraw = async (entity: SketchEntity): Promise<SketchEntity> => {
    const before = former.entities.find(({ id }) => id === entity.id);
    if (entity.kind !== "text" || before?.kind !== "text" || !isOutdated(entity, before)) return entity;
    return { ...entity, outline: await outlineOf(entity, { ...scope, featureId: former.id }) };
  };
  return { ...edited, entities: await Promise.all(edited.entities.map(redraw)) };
}

const isOutdated = (text: TextEntity, before: TextEntity): boolean =>
  text.outline === before.outline &&
  (text.text !== before.text || text.font !== before.font || text.align !== before.align);
