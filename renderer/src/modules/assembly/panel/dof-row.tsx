/*
 * Shows one degree of freedom as a slider with a number field beside it, both bound to the live
 * pose. A value read from the pose store is rounded for display; a value entered in either control
 * is worked into the current pose by setDofValue and applied. The assembly itself is not edited
 * here.
 */
import type { ReactNode } from "react";

import { clamp } from "#foundation/basics/math/clamp.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { formatLength } from "#foundation/basics/text/display-units.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { Range } from "#foundation/model/assembly/assembly-document.ts";
import { dofValue, effectiveDofValues, setDofValue } from "#foundation/model/assembly/kinematics/dof-values.ts";
import type { AssemblyDof } from "#foundation/model/assembly/kinematics/dofs.ts";
import { Slider } from "#interface/kit/fields/slider.tsx";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { ToolNumberInput } from "#interface/tool-card/tool-number-input.tsx";
import { currentAssembly } from "#store/assembly/commit-assembly.ts";
import { applyPoseValues, getPose, poseStore } from "#store/assembly/live-pose.ts";
import { useSelected } from "#store/use-selected.ts";

const WORDS = {
  deg: { label: "Turn", unit: "°" },
  mm: { label: "Travel", unit: "mm" },
  "": { label: "Drive", unit: "" },
} as const;

/**
 * The slider needs two ends even where the joint has no limits, so free ones get a range by unit
 * and kind: 50 mm to either side, four turns for a screw (4 × 360 = 1440) and one turn for the
 * rest.
 */
export function dofSliderRange({ limits, unit, kind }: AssemblyDof): Range {
  if (limits) return limits;
  if (unit === "mm") return [-50, 50];
  return kind === "screw" ? [-1440, 1440] : [-360, 360];
}

/** Browsers count steps from the lower end, so that found limits such as −2.988° would lead past 0. */
const onSteps = ([lo, hi]: Range, step: number): Range => [
  roundTo(Math.floor(lo / step) * step, 3),
  roundTo(Math.ceil(hi / step) * step, 3),
];

/** All rows ask for the same pose. */
const effectiveValues = rememberLast(effectiveDofValues);

interface DofRowProps {
  readonly dof: AssemblyDof;
  /** The name of its joint or coupling. */
  readonly owner: string;
}

/** Only these rows follow the pose, so that the rest of the panel stays as it is while parts move. */
export function DofRow({ dof, owner }: DofRowProps): ReactNode {
  const { id, limits } = dof;
  // A joint driven by a coupling has no pose value of its own, so the effective values are asked
  // first and the stored one is the fallback. Rounding inside the selector gives the same number
  // for changes too small to show.
  const shown = useSelected(poseStore, ({ values }) =>
    roundTo(effectiveValues(currentAssembly(), values).get(id) ?? dofValue(values, id), 3),
  );
  // Reads the assembly and the pose when called, not when rendered, so that quick moves in a row
  // build on each other.
  const change = (value: number): void => applyPoseValues(setDofValue(currentAssembly(), getPose().values, id, value));
  const lengthUnit = useLengthUnit();
  const { label, unit } = WORDS[dof.unit];
  const name = `${owner} ${label.toLowerCase()}`;
  const step = dof.unit === "mm" ? 0.1 : 1;
  // With step 1, limits of −2.988 and 41.616 become −3 and 42. The slider may thus pass a limit by
  // less than a step, and the pose still ends at 41.616. The number field takes the exact limits,
  // or none, so a typed value can lie outside a free slider's range: the handle then stops at the
  // end while the text shows the true value.
  const [lo, hi] = onSteps(dofSliderRange(dof), step);
  return (
    <div className={rightStackClasses.sliderLine} data-dof={id}>
      <span>{label}</span>
      <Slider
        aria-label={name}
        min={lo}
        max={hi}
        step={step}
        value={clamp(shown, lo, hi)}
        valueText={dof.unit === "mm" ? formatLength(shown, lengthUnit) : `${shown} ${unit}`.trim()}
        onValueChange={change}
      />
      <ToolNumberInput
        aria-label={`${name} value`}
        value={shown}
        unit={unit}
        min={limits?.[0]}
        max={limits?.[1]}
        onCommit={change}
      />
    </div>
  );
}
