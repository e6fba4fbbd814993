import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { hasFollowedCopies, withCopiedFaces } from "#foundation/model/copied-faces/follow-copied-faces.ts";
import { withKnownCopies } from "#foundation/model/copied-faces/with-known-copies.ts";
import { sketchProfilesUsedByFeature } from "#foundation/model/document/feature-kinds.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { withDrawnPlane } from "#foundation/model/feature-kinds/construction/drawn-planes.ts";
import { withSeatsLeft } from "#foundation/model/feature-kinds/maker/left-seats.ts";
import { withSlidesLeft } from "#foundation/model/feature-kinds/maker/left-slides.ts";
import { withPartsOnFaces } from "#foundation/model/feature-kinds/maker/parts-on-faces.ts";
import { withAllCopies } from "#foundation/model/feature-kinds/modeling/copies/follow-copies.ts";
import { withPiecesOfFormer } from "#foundation/model/feature-kinds/modeling/pieces/follow-pieces.ts";
import { followRegions } from "#foundation/model/profiles/following/follow-regions.ts";
import { newOpenings } from "#foundation/model/profiles/following/new-openings.ts";
import { rememberFoundRegions } from "#foundation/model/profiles/following/region-memory/region-memory.ts";
import { readySketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import {
  countAsWritten,
  isMadeByAny,
  isSameStep,
  mapFromEdit,
  withPresentReferences,
} from "#foundation/model/references/follow-references.ts";
import { withoutFormerHold } from "#foundation/model/references/part-hold.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { sketchGeometry, withGeometry, type Sketch, type SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { haveEdgesParted } from "#foundation/sketch-edit/project/have-edges-parted.ts";
import { withDrawnEdges } from "#foundation/sketch-edit/project/with-drawn-edges.ts";

import { followSources } from "./follow-sources.ts";

/** The document before an edit, or what stands in for it. */
interface EvaluatedSteps {
  readonly features: readonly FeatureRecord[];
  readonly evaluation: EvaluationResult;
  /** The first step that the evaluation left out. */
  readonly rollbackBefore?: string | null;
}

/**
 * The edited steps, which know faces, edges and projected curves as they were just before the edit: it alone can then
 * take them out of sight, and not all edits since they were picked. Steps before the edit stay as they are, for they
 * will find what they found. What new copies of a pattern lack, because the others have it in steps of their own, is
 * told by its labels.
 */
export function followModel(
  edited: readonly FeatureRecord[],
  before: EvaluatedSteps,
  tellLacking?: (labels: readonly string[]) => void,
): readonly FeatureRecord[] {
  const { features, evaluation } = before;
  const { steps: withCopies, recounted, originOf } = withAllCopies(edited, features);
  const former = new Map(features.map((step) => [step.id, step]));
  const found = mapFromEdit(withCopies, features, (step) => {
    const previous = former.get(step.id);
    const moved = evaluation.movedReferences?.[step.id];
    const present = asFound(step, previous, before);
    return withPiecesOfFormer(present, step, previous, moved, (bodyId) => originOf(bodyId).source);
  });
  const placed = withPartsInPlace(found, before);
  const known =
    recounted.length > 0 ? mapFromEdit(placed, features, (step) => withKnownCopies(step, evaluation)) : placed;
  const { steps: present, lacking } = withCopiedFaces(known, features, recounted, originOf);
  if (lacking.length > 0) tellLacking?.(lacking);
  return present.reduce(
    (steps, sketch, i) =>
      sketch !== edited[i] && findSketch(evaluation, sketch.id)?.redrawn
        ? withPresentRegions(steps, edited, sketch)
        : steps,
    present,
  );
}

/** The step with what it refers to as the evaluation found it. */
function asFound(step: FeatureRecord, former: FeatureRecord | undefined, before: EvaluatedSteps): FeatureRecord {
  const { movedReferences, datums } = before.evaluation;
  const moved = movedReferences?.[step.id];
  const drawn = isSketchFeature(step)
    ? withPresentCurves(step, before)
    : withDrawnPlane(withoutFormerHold(step, former, moved), datums);
  const present = withPresentReferences(drawn, hasFollowedCopies(step, former) ? undefined : moved);
  return isSketchFeature(present) && isRedrawn(step, former) ? withoutReach(present) : present;
}

/** Library parts go along with what they stand on, unless the user has moved them away from it. */
function withPartsInPlace(steps: readonly FeatureRecord[], before: EvaluatedSteps): readonly FeatureRecord[] {
  const { movedReferences } = before.evaluation;
  const unseen = unseenSteps(before);
  const seated = withSeatsLeft(steps, movedReferences, unseen);
  return withPartsOnFaces(withSlidesLeft(seated, movedReferences, unseen), before);
}

function unseenSteps({ features, evaluation, rollbackBefore }: EvaluatedSteps): ReadonlySet<string> {
  const ids = features.map(({ id }) => id);
  const bar = ids.findIndex((id) => id === rollbackBefore);
  return new Set([...(bar < 0 ? [] : ids.slice(bar)), ...Object.keys(evaluation.errors)]);
}

const onPresentRegions = new WeakMap<FeatureRecord, { readonly sketch: FeatureRecord; readonly step: FeatureRecord }>();

/** Regions are named after the curves around them, which are others where the outline was redrawn. */
function withPresentRegions(
  steps: readonly FeatureRecord[],
  edited: readonly FeatureRecord[],
  sketch: FeatureRecord,
): readonly FeatureRecord[] {
  const patches = new Map(followRegions(edited, sketch).map(({ id, patch }) => [id, patch]));
  return mapChanged(steps, (step) => {
    const patch = patches.get(step.id);
    if (!patch) return step;
    const known = onPresentRegions.get(step);
    if (known?.sketch === sketch) return known.step;
    const present = { ...step, ...patch };
    onPresentRegions.set(step, { sketch, step: present });
    countAsWritten(present, step);
    return present;
  });
}

/** While a value is dragged, the same sketches come again and again, and the kernel knows a step by its record. */
const followed = new WeakMap<Sketch, SketchFeature>();

function withPresentCurves(recorded: SketchFeature, { features, evaluation }: EvaluatedSteps): SketchFeature {
  const found = findSketch(evaluation, recorded.id);
  if (!found || !recorded.projections) return recorded;
  const former = features.find(({ id }) => id === recorded.id);
  const isSameDrawing = sameContent(
    [recorded.plane, recorded.projections],
    [former?.["plane"], former?.["projections"]],
  );
  const step = isSameDrawing ? withDrawnEdges(recorded, found) : recorded;
  if (!found.projectedEntities || !step.projections) return step;
  // Once a source is back, its outline is to be found as it was, and not from what stood in for it.
  const absent = new Set(features.flatMap(({ id, suppressed }) => (suppressed || evaluation.errors[id] ? [id] : [])));
  if (!isSameDrawing || step.projections.some(({ source }) => isMadeByAny(source.ref, absent))) return step;
  // The curves along a suppressed fillet would come back as others, and what was tied to them would be gone.
  if (found.redrawn && (absent.size > 0 || !isSameSketch(recorded, former))) return step;

  const { sketch, isSolved, offsets } = followSources(step, found);
  // Where they met is known only as long as the step remembers it.
  if (!isSolved || sketch === step || haveEdgesParted(step, sketch) || offsets) return step;
  if (found.redrawn && isUsedWhole(step, features) && hasNewOpenings(step, sketch)) return step;
  const known = followed.get(sketch);
  if (known) return known;
  const present = withGeometry(step, rememberFoundRegions(sketch, step));
  followed.set(sketch, present);
  countAsWritten(present, step);
  return present;
}

const isUsedWhole = ({ id }: SketchFeature, features: readonly FeatureRecord[]): boolean =>
  features
    .flatMap(sketchProfilesUsedByFeature)
    .some(({ featureId, regions }) => featureId === id && regions === undefined);

/** They stay open only as long as the step remembers that nothing was there. */
function hasNewOpenings(former: Sketch, present: Sketch): boolean {
  const [before, after] = [readySketchProfiles(former), readySketchProfiles(present)];
  return before !== undefined && after !== undefined && newOpenings(before, after).size > 0;
}

/** Whether the edit has changed the drawing itself, as sizes with formulas do. */
const isRedrawn = (step: FeatureRecord, former: FeatureRecord | undefined): boolean =>
  former !== undefined && !isSameStep(step, former) && isSketchFeature(step) && !isSameSketch(step, former);

/** For the same reason as `followed`. */
const placedAnew = new WeakMap<SketchFeature, SketchFeature>();

/** Its own sizes have taken it to its place on the changed face, so it must not go along with that as well. */
function withoutReach(step: SketchFeature): SketchFeature {
  if (step.plane.kind !== "face" || !step.plane.face.signature.reach) return step;
  const known = placedAnew.get(step);
  if (known) return known;
  const { reach: _former, ...signature } = step.plane.face.signature;
  const placed = { ...step, plane: { ...step.plane, face: { ...step.plane.face, signature } } };
  placedAnew.set(step, placed);
  countAsWritten(placed, step);
  return placed;
}

const isSameSketch = (step: SketchFeature, former: FeatureRecord | undefined): boolean =>
  former !== undefined && isSketchFeature(former) && sameContent(sketchGeometry(step), sketchGeometry(former));
