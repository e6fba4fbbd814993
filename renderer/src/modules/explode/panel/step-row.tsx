/*
 * Draws one step of an exploded view as a row with a summary and, under the selected row, an
 * editor for its direction and distance. Clicking the row selects the step in the playback store
 * and pauses the player at the end of that step. Edits reach the step through its index in the
 * view, not its id, so a row has to be drawn with the place its step holds at that moment. Whether
 * it is selected, active or blocked comes from the parent.
 */
import ArrowDown from "lucide-react/icons/arrow-down";
import ArrowUp from "lucide-react/icons/arrow-up";
import CircleAlert from "lucide-react/icons/circle-alert";
import Trash2 from "lucide-react/icons/trash-2";
import UnfoldVertical from "lucide-react/icons/unfold-vertical";
import type { ReactNode } from "react";

import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { distanceText } from "#foundation/basics/text/distance-text.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { stepOffset, type ExplodeStep, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import type { ExplodeScene } from "#foundation/model/explode/scene/explode-scene.ts";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { reveal } from "#interface/kit/reveal.ts";
import { FindingRow } from "#interface/kit/status/finding-row.tsx";
import { ToolNumberInput } from "#interface/tool-card/tool-number-input.tsx";

import { moveExplodeStep, patchExplodeStep, removeExplodeStep } from "../edits/view-actions.ts";
import { unitsOfScene } from "../evaluation/evaluate-view.ts";
import { explodePlaybackStore, pauseExplodeAt } from "../playback/playback-store.ts";

import { directionPresetOf, directionText, EXPLODE_DIRECTION_PRESETS } from "./direction-presets.ts";

/**
 * The index counts from 0 and must be the step's place in view.steps: edits, the playback position
 * and the printed number, which is one higher, all derive from it.
 */
interface StepRowProps {
  readonly view: ExplodeView;
  readonly step: ExplodeStep;
  readonly index: number;
  readonly scene: ExplodeScene;
  readonly selected: boolean;
  /** The position is within the step. */
  readonly active: boolean;
  /** What its parts run into. */
  readonly blockedBy: string | undefined;
}

function stepSummary(
  { components, direction, distance }: ExplodeStep,
  scene: ExplodeScene,
  unit: DisplayUnit,
  blockedBy = "",
): string {
  // A component that has no unit in the scene is written as a question mark, so the count of names
  // still matches the step.
  const names = components.map((ref) => unitsOfScene(scene).get(componentRefKey(ref))?.name ?? "?");
  // Three names are written out, while four become two names and +2. The rest is therefore never
  // just +1.
  const parts = names.length <= 3 ? names.join(", ") : `${names.slice(0, 2).join(", ")} +${names.length - 2}`;
  // Without a blocking part this stays empty and adds nothing to the summary.
  const blocked = blockedBy && ` · blocked by ${blockedBy}`;
  return `${parts} · ${directionText(direction)} · ${distanceText(distance, unit)}${blocked}`;
}

export function ExplodeStepRow({ view, step, index, scene, ...state }: StepRowProps): ReactNode {
  const { name } = step;
  const unit = useLengthUnit();
  // Pauses where the step has just been completed. For the third step, index 2, in a view whose
  // spread takes one phase, that is position 4: the spread and three steps are done.
  function show(): void {
    explodePlaybackStore.setState({ selectedStep: index });
    pauseExplodeAt(index + stepOffset(view) + 1);
  }
  // React would write a false data attribute out as "false", so false is turned into undefined to
  // leave the attribute off. Being blocked is tested against undefined, and its error tone wins
  // over the tone of an active step.
  return (
    <div
      data-step={step.id}
      data-selected={state.selected || undefined}
      data-active={state.active || undefined}
      data-blocked={state.blockedBy !== undefined || undefined}
    >
      <FindingRow
        icon={state.blockedBy === undefined ? UnfoldVertical : CircleAlert}
        tone={state.blockedBy !== undefined ? "error" : state.active ? "success" : "muted"}
        label={`${index + 1}  ${name}`}
        ariaLabel={`Show step ${index + 1}: ${name}`}
        message={stepSummary(step, scene, unit, state.blockedBy)}
        pressed={state.selected}
        onClick={show}
        onDelete={() => removeExplodeStep(index)}
      >
        <IconButton
          icon={ArrowUp}
          label={`Move ${name} earlier`}
          disabled={index === 0}
          onClick={() => moveExplodeStep(index, index - 1)}
        />
        <IconButton
          icon={ArrowDown}
          label={`Move ${name} later`}
          disabled={index === view.steps.length - 1}
          onClick={() => moveExplodeStep(index, index + 1)}
        />
        <IconButton icon={Trash2} label={`Remove ${name}`} onClick={() => removeExplodeStep(index)} />
      </FindingRow>
      {state.selected && <StepEditor step={step} index={index} />}
    </div>
  );
}

/**
 * Stands for a direction that matches no preset. It must differ from the value of each preset, or
 * choosing it would change the step.
 */
const CUSTOM = "custom";

function StepEditor({ step, index }: Pick<StepRowProps, "step" | "index">): ReactNode {
  const { name, direction, distance } = step;
  const preset = directionPresetOf(direction);
  // The extra entry is offered only while the step has such a direction. It disappears as soon as
  // a preset is chosen.
  const custom = preset ? [] : [{ value: CUSTOM, label: directionText(direction) }];
  // A value without a preset patches nothing, so picking the custom entry keeps the direction as
  // it is.
  function choose(value: string): void {
    const chosen = EXPLODE_DIRECTION_PRESETS.find((each) => each.value === value);
    if (chosen) patchExplodeStep(index, { direction: chosen.direction });
  }
  return (
    <div ref={reveal} className={rightStackClasses.stack} data-tight="">
      <div className={rightStackClasses.line}>
        <Select
          aria-label={`Direction of ${name}`}
          wrapClassName={rightStackClasses.wide}
          value={preset?.value ?? CUSTOM}
          options={[...EXPLODE_DIRECTION_PRESETS, ...custom].map(({ value, label }) => ({ value, label }))}
          onChange={({ target }) => choose(target.value)}
        />
        <ToolNumberInput
          aria-label={`Distance of ${name}`}
          value={distance}
          unit="mm"
          min={0}
          onCommit={(mm) => patchExplodeStep(index, { distance: mm })}
        />
      </div>
    </div>
  );
}
