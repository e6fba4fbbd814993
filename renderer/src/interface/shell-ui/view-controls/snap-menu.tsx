/*
 * Controls what the pointer snaps to and how fine the grid is. Snapping to the grid and the grid's
 * step belong to the document's view state, while the other snaps are preferences. The grid either
 * follows the zoom or is locked to a step; useGrid joins both cases into the step in use, which
 * the readout and the resolution choices share. Changes go straight to the stores, and the
 * controls render again from there.
 */
import Lock from "lucide-react/icons/lock";
import LockOpen from "lucide-react/icons/lock-open";
import Magnet from "lucide-react/icons/magnet";
import { useId, type ReactNode } from "react";

import type { Preferences } from "#foundation/viewing/preferences/preferences.ts";
import { ChromeButton } from "#interface/kit/buttons/chrome-button.tsx";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import { Radio } from "#interface/kit/choices/radio.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { FormRow, FormSection } from "#interface/kit/fields/form.tsx";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { Popover } from "#interface/kit/layers/popover.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";
import { effectiveGridStep, formatGridStep, gridResolutionChoices, liveGridStep } from "#view/handles/grid-step.ts";

import { usePopover } from "./use-popover.ts";

interface SnapSwitch {
  /**
   * Must name a flag in the snaps preference, since the key is used both to read and to write it.
   */
  readonly key: keyof Preferences["snaps"];
  readonly label: string;
  readonly tip?: string;
}

const SNAP_SWITCHES: readonly SnapSwitch[] = [
  { key: "points", label: "Points", tip: "End points, centres, origin" },
  { key: "midpoints", label: "Midpoints" },
  { key: "guidelines", label: "Guidelines", tip: "Horizontal, vertical, aligned with points" },
  { key: "curves", label: "On curves" },
  { key: "bodyPoints", label: "3D body points", tip: "Vertices, edge midpoints, hole centres" },
  { key: "farEdges", label: "Far edges", tip: "Edges away from the sketch plane" },
  { key: "geometry", label: "Geometry while dragging", tip: "Arrows stop flush with faces, edges and rounds" },
];

/**
 * Kept apart from SNAP_SWITCHES although it is stored with them: it adds constraints rather than
 * snapping, so it neither appears under "Snap to" nor counts as active snapping for the button.
 */
const AUTO_CONSTRAIN: SnapSwitch = {
  key: "autoConstrain",
  label: "Auto-constrain",
  tip: "Adds horizontal, vertical, parallel and perpendicular while drawing",
};

const CONSTRAINT_KEEPS = [
  { value: "first", label: "First selected" },
  { value: "last", label: "Last selected" },
] as const;

/**
 * Here gridStep is the step stored in the document, live the one that the view reports, which may
 * be missing, and inUse the one that effectiveGridStep picks from them. Lengths are formatted in
 * the user's unit.
 */
function useGrid() {
  const gridAuto = useSelected(documentStore, ({ viewState }) => viewState.gridAuto);
  const gridStep = useSelected(documentStore, ({ viewState }) => viewState.gridStep);
  const live = useSelected(liveGridStep, ({ step }) => step);
  return { gridAuto, gridStep, live, inUse: effectiveGridStep({ gridAuto, gridStep }, live), unit: useLengthUnit() };
}

/**
 * Sets the step before it switches the automatic mode off. In the other order the grid would for a
 * moment be locked at the old step: with 10 stored and 2 in use, it would jump to 10 and then to
 * 2.
 */
function lockGrid(step: number): void {
  documentStore.getState().setGridStep(step);
  documentStore.getState().setGridAuto(false);
}

/**
 * Leaves the stored step alone, so the last locked value is still among the choices.
 */
const followZoom = (): void => documentStore.getState().setGridAuto(true);

interface SnapMenuProps {
  readonly labels: boolean;
  /** There is no room for a button of the grid's own. */
  readonly gridInLabel?: boolean;
}

/**
 * The magnet button opens the popover. The readout beside it is a switch: a click locks the grid
 * at the step now in use, and another lets it follow the zoom again. With gridInLabel the step
 * moves into the magnet button, and locking is left to the popover.
 */
export function SnapMenu({ labels, gridInLabel = false }: SnapMenuProps): ReactNode {
  const { isOpen, trigger, popover } = usePopover();
  const { gridAuto, inUse, unit } = useGrid();
  const snapsToGrid = useSelected(documentStore, ({ viewState }) => viewState.snapToGrid);
  // One active switch is enough for the button to be marked as snapping, even with the grid off.
  const snapsToMore = useSelected(preferencesStore, ({ snaps }) => SNAP_SWITCHES.some(({ key }) => snaps[key]));
  const step = formatGridStep(inUse, unit);
  return (
    <>
      <ChromeButton
        {...trigger}
        icon={<Magnet size={18} />}
        label="Snap"
        aria-label="Snapping options"
        tip={isOpen ? undefined : "Snapping options"}
        detail={gridInLabel ? step : undefined}
        layout={labels ? "row" : "icon"}
        current={isOpen}
        data-snapping={snapsToGrid || snapsToMore ? "on" : "off"}
      />
      {!gridInLabel && (
        <ChromeButton
          className="kor-grid-readout"
          icon={gridAuto ? <LockOpen size={15} /> : <Lock size={15} />}
          label={step}
          aria-label={gridAuto ? "Lock grid resolution" : "Unlock grid resolution"}
          tip={
            gridAuto
              ? `Grid resolution follows the zoom (${step}). Click to lock it.`
              : `Grid resolution locked at ${step}. Click to follow the zoom.`
          }
          pressed={!gridAuto}
          onClick={() => (gridAuto ? lockGrid(inUse) : followZoom())}
        />
      )}
      {isOpen && (
        <Popover {...popover} ariaLabel="Snapping options" className="kor-view-popover">
          <SnapSwitches />
          <GridResolution />
        </Popover>
      )}
    </>
  );
}

/**
 * The grid box writes to the document and the others to the preferences, though they stand in one
 * list.
 */
function SnapSwitches(): ReactNode {
  const preferences = useSelected(preferencesStore, (state) => state);
  const snapsToGrid = useSelected(documentStore, ({ viewState }) => viewState.snapToGrid);
  const { snaps, constraintKeep, snapHints } = preferences;
  // The preference is replaced as a whole, so the other flags have to be copied along; writing
  // only the changed key would lose them.
  const box = ({ key, label, tip }: SnapSwitch): ReactNode => (
    <Checkbox
      key={key}
      label={label}
      title={tip}
      checked={snaps[key]}
      onChange={({ target }) => preferences.setPreference("snaps", { ...snaps, [key]: target.checked })}
    />
  );
  return (
    <>
      <FormSection title="Snap to">
        <Checkbox
          label="Grid"
          checked={snapsToGrid}
          onChange={({ target }) => documentStore.getState().setSnapToGrid(target.checked)}
        />
        {SNAP_SWITCHES.map(box)}
      </FormSection>
      <FormSection>
        {box(AUTO_CONSTRAIN)}
        <ChoiceRow
          label="New constraints keep"
          name="New constraints keep"
          options={CONSTRAINT_KEEPS}
          value={constraintKeep}
          onChange={(value) => preferences.setPreference("constraintKeep", value)}
        />
        <Checkbox
          label="Show snap hints"
          checked={snapHints}
          onChange={({ target }) => preferences.setPreference("snapHints", target.checked)}
        />
      </FormSection>
    </>
  );
}

/**
 * Two radios choose between following and locking. The one for following shows the live step even
 * while the grid is locked, so the user sees what it would change to, and falls back to the stored
 * step when there is no live one. Choosing from the list also locks, whichever radio was active.
 */
function GridResolution(): ReactNode {
  const { gridAuto, gridStep, live, inUse, unit } = useGrid();
  // Ties the two radios together, although they stand in different rows, and keeps them apart from
  // other groups.
  const name = useId();
  // The stored step and the one in use may not be among the usual choices, and the list needs an
  // option for its value. The set removes duplicates: choices 1, 5 and 10 with 5 stored and 2 in
  // use give 1, 2, 5, 10. The comparison is needed because sorting without one orders numbers as
  // text, with 10 before 2.
  const steps = [...new Set([...gridResolutionChoices(unit), gridStep, inUse])].toSorted((a, b) => a - b);
  return (
    <FormSection title="Grid resolution">
      <Radio
        name={name}
        label={`Follow zoom (now ${formatGridStep(live ?? gridStep, unit)})`}
        checked={gridAuto}
        onChange={followZoom}
      />
      <FormRow label={<Radio name={name} label="Locked" checked={!gridAuto} onChange={() => lockGrid(inUse)} />}>
        <Select
          aria-label="Locked grid resolution"
          options={steps.map((step) => ({ value: String(step), label: formatGridStep(step, unit) }))}
          value={String(inUse)}
          onChange={({ target }) => lockGrid(Number(target.value))}
        />
      </FormRow>
    </FormSection>
  );
}
