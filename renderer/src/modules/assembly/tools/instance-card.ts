/*
 * Builds the card of the instance tool and carries out its Done. The fields write the count and
 * the step into the tool's store, and commitInstanceTool reads them from there to append a single
 * feature that holds all the placements. A refusal is written to the tool as its error, which the
 * card shows as a note.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecScale, withComponent } from "#foundation/basics/math/vec3.ts";
import { partBodyIds } from "#foundation/model/assembly/part-boxes.ts";
import { featureKindLabel } from "#foundation/model/document/feature-kinds.ts";
import {
  MAX_SOURCE_BODIES,
  type ComponentInstanceFeature,
} from "#foundation/model/feature-kinds/assembly/component-instance.ts";
import { problemNote } from "#interface/tool-card/problem-note.ts";
import type { NumberOption } from "#interface/ui-modules/tool-option.ts";
import { currentAssembly } from "#store/assembly/commit-assembly.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";

import { closeInstanceTool, jointToolStore, updateInstanceTool, type InstanceTool } from "../joint-tool-store.ts";

import { doneOption, type AssemblyCard } from "./assembly-card.ts";

/**
 * Bounds both the field and the value that is stored.
 */
const MOST_COPIES = 100;

function commitInstanceTool(): void {
  // Read at the time of the call, so Done uses the values stored last and not those the card was
  // built with.
  const { instanceTool } = jointToolStore.getState();
  if (!instanceTool) return;
  const { componentId, count, step } = instanceTool;
  const bodyIds = partBodyIds(currentAssemblyScene(), { kind: "component", componentId });
  // Both checks come before a feature id is allocated, so a refused attempt uses none up.
  if (bodyIds.length === 0) return updateInstanceTool({ error: "The component has no bodies" });
  if (bodyIds.length > MAX_SOURCE_BODIES) {
    return updateInstanceTool({ error: `An instance copies at most ${MAX_SOURCE_BODIES} bodies` });
  }
  const state = documentStore.getState();
  const kind = "componentInstance";
  // One feature stands for all the copies. The source stays where it is, so the placements start
  // one step away: a step of [10, 0, 0] with a count of 3 gives offsets of 10, 20 and 30 along X.
  const copies: ComponentInstanceFeature = {
    id: state.allocateFeatureId(kind),
    name: nextFeatureName(featureKindLabel(kind), state.features),
    suppressed: false,
    kind,
    source: { kind: "component", componentId, bodyIds },
    placements: Array.from({ length: count }, (_, index) => ({ translate: vecScale(step, index + 1) })),
  };
  // The tool closes only if the document took the change; otherwise it keeps its values for
  // another try.
  if (state.commitDocumentChange([...state.features, copies])) closeInstanceTool();
  else updateInstanceTool({ error: "The document cannot change right now" });
}

export function instanceCard({ componentId, count, step, error }: InstanceTool): AssemblyCard {
  const stepOption = (letter: string, axis: 0 | 1 | 2): NumberOption => ({
    kind: "number",
    id: `step${letter}`,
    label: `Step ${letter}`,
    unit: "mm",
    value: step[axis],
    // Only this axis changes; the other two parts of the step are kept.
    onCommit: (value) => updateInstanceTool({ step: withComponent(step, axis, value) }),
  });
  return {
    cardId: "assembly.instance",
    title: "Instance",
    ariaLabel: "Instance tool active",
    about: "Linked copies: edits of the component follow",
    meta: currentAssembly().components.find(({ id }) => id === componentId)?.name,
    options: [
      {
        kind: "number",
        id: "count",
        label: "Copies",
        unit: "",
        value: count,
        min: 1,
        max: MOST_COPIES,
        integer: true,
        presets: [1, 3, 5],
        // Rounded first, then held in range: 2.6 becomes 3, 0 becomes 1 and 250 becomes 100.
        onCommit: (value) => updateInstanceTool({ count: clamp(Math.round(value), 1, MOST_COPIES) }),
      },
      stepOption("X", 0),
      stepOption("Y", 1),
      stepOption("Z", 2),
      ...problemNote(error),
      doneOption(commitInstanceTool),
    ],
    onDone: commitInstanceTool,
    onClose: closeInstanceTool,
  };
}
