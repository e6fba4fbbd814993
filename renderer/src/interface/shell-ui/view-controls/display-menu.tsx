/*
 * Offers the settings for how the model is drawn, in a popover behind a button that names the
 * current display mode. Values are read from the document and preferences stores. Most changes run
 * a command by its id, and the control then shows whatever the stores hold; X-ray opacity and the
 * grid plane are set on the document directly. Controls tied to a command through findCommand are
 * left out while that command is not registered.
 */
import ChevronDown from "lucide-react/icons/chevron-down";
import Monitor from "lucide-react/icons/monitor";
import { useId, type ReactNode } from "react";

import { PROJECTION_MODES } from "#foundation/viewing/camera/field-of-view.ts";
import { THEMES } from "#foundation/viewing/preferences/preferences.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { ChromeButton } from "#interface/kit/buttons/chrome-button.tsx";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import { Radio } from "#interface/kit/choices/radio.tsx";
import { SegmentedControl } from "#interface/kit/choices/segmented-control.tsx";
import { FormRow, FormSection } from "#interface/kit/fields/form.tsx";
import { Slider } from "#interface/kit/fields/slider.tsx";
import { KeyCaps } from "#interface/kit/key-caps.tsx";
import { Popover } from "#interface/kit/layers/popover.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { findCommand } from "#store/commands/command-registry.ts";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";
import { DISPLAY_MODES, displayModeId } from "#store/document/display-modes.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { useCommandState } from "../frame/use-command-state.ts";

import { usePopover } from "./use-popover.ts";

/**
 * The value becomes the last part of a command id, so the theme ids have to match the
 * "view.theme." commands.
 */
const THEME_SEGMENTS = THEMES.map(({ id, label }) => ({ value: id, label }));
const PROJECTION_SEGMENTS = PROJECTION_MODES.map(({ id, label, hint }) => ({ value: id, label, tip: hint }));
/**
 * The constant type keeps the values as exact strings, which setGridPlane receives as they are.
 */
const GRID_PLANES = [
  { value: "XY", label: "XY (floor)" },
  { value: "XZ", label: "XZ (front)" },
  { value: "YZ", label: "YZ (side)" },
] as const;

interface DisplayMenuProps {
  /** A chrome button, rather than one that names the display mode. */
  readonly compact?: boolean;
  /**
   * Matters only together with compact, where false leaves just the icon.
   */
  readonly labels?: boolean;
}

/** How the model is drawn. What a command switches is offered once a module has registered that command. */
export function DisplayMenu({ compact = false, labels = true }: DisplayMenuProps): ReactNode {
  const { isOpen, trigger, popover } = usePopover();
  // Selects the id rather than the whole view state, so the button depends only on which mode is
  // shown.
  const modeId = useSelected(documentStore, ({ viewState }) => displayModeId(viewState));
  // An id that is missing from DISPLAY_MODES gives an empty label instead of an error.
  const label = DISPLAY_MODES.find(({ id }) => id === modeId)?.label ?? "";
  const name = `Display: ${label}`;
  return (
    <>
      {compact ? (
        <ChromeButton
          {...trigger}
          icon={<Monitor size={18} />}
          label="Display"
          aria-label={name}
          tip={isOpen ? undefined : name}
          layout={labels ? "row" : "icon"}
          current={isOpen}
        />
      ) : (
        <Tooltip content="Display mode and overlays" contents>
          <Button {...trigger} icon={<Monitor size={15} />} aria-label={name}>
            {label} <ChevronDown size={14} />
          </Button>
        </Tooltip>
      )}
      {isOpen && (
        <Popover {...popover} ariaLabel="Display" className="kor-view-popover" initialFocus="input[type=radio]:checked">
          <DisplayOptions />
        </Popover>
      )}
    </>
  );
}

/**
 * Mounted only while the popover is open, so its hooks do no work for a closed menu.
 */
function DisplayOptions(): ReactNode {
  const state = useCommandState();
  // Selects the whole preferences state, so any change of a preference renders the options again.
  const { theme, projection, renderQuality } = useSelected(preferencesStore, (preferences) => preferences);
  return (
    <>
      <FormSection title="Theme">
        <SegmentedControl
          fill
          aria-label="Theme"
          options={THEME_SEGMENTS}
          value={theme}
          onChange={(id) => runCommandIfEnabled(`view.theme.${id}`)}
        />
      </FormSection>
      <DisplayModes state={state} />
      <FormSection title="Projection">
        <SegmentedControl
          fill
          aria-label="Projection"
          options={PROJECTION_SEGMENTS}
          value={projection}
          onChange={(id) => runCommandIfEnabled(`view.projection.${id}`)}
        />
      </FormSection>
      <Overlays state={state} />
      {findCommand("display.quality") && (
        <FormSection>
          <CommandCheckbox
            state={state}
            id="display.quality"
            label="High quality"
            tip="Ambient occlusion, contact shadow"
            checked={renderQuality === "high"}
          />
        </FormSection>
      )}
    </>
  );
}

interface SectionProps {
  readonly state: DocumentState;
}

function DisplayModes({ state }: SectionProps): ReactNode {
  // A name of its own for each mounted group: radios that share a name exclude one another, so two
  // menus on one page would otherwise disturb each other.
  const name = useId();
  // Keeps a mode only if its command exists, so "xray" needs "display.xray". The command is
  // carried along for its id and shortcut.
  const modes = DISPLAY_MODES.flatMap((mode) => {
    const command = findCommand(`display.${mode.id}`);
    return command ? [{ ...mode, command }] : [];
  });
  // Leaves out the section's title too when no mode has a command. It stands after useId, because
  // hooks must run in each render.
  if (modes.length === 0) return null;
  // Worked out in the same way as for the button in DisplayMenu, so the chosen radio and the
  // button's label agree.
  const current = displayModeId(state.viewState);
  // The store holds a fraction and the slider works in percent. Rounding removes floating-point
  // remainders: 0.55 * 100 is slightly more than 55. On the way back 55 is divided by 100 to give
  // 0.55.
  const percent = Math.round(state.viewState.xrayOpacity * 100);
  return (
    <FormSection title="Display mode">
      {modes.map(({ id, label, hint, command }) => (
        <div key={id} className="kor-display-mode">
          <Tooltip content={hint} contents>
            <Radio
              name={name}
              label={label}
              checked={id === current}
              onChange={() => runCommandIfEnabled(command.id)}
            />
          </Tooltip>
          {command.shortcut && <KeyCaps shortcut={command.shortcut} />}
        </div>
      ))}
      {current === "xray" && (
        <FormRow label="X-Ray opacity">
          <Slider
            aria-label="X-Ray opacity"
            min={5}
            max={95}
            step={5}
            value={percent}
            valueText={`${percent} %`}
            onValueChange={(value) => state.setXrayOpacity(value / 100)}
          />
        </FormRow>
      )}
    </FormSection>
  );
}

function Overlays({ state }: SectionProps): ReactNode {
  const { displayMode, edgesVisible, hiddenEdgesVisible, gridVisible, gridPlane, axesVisible } = state.viewState;
  // In wireframe the Edges box is ticked whatever edgesVisible holds. The stored value is not
  // touched by this, so it shows again once another mode is chosen.
  const isWireframe = displayMode === "wireframe";
  return (
    <FormSection title="Show">
      <CommandCheckbox
        state={state}
        id="display.edges"
        label="Edges"
        tip={isWireframe ? "Wireframe always shows edges." : undefined}
        checked={isWireframe || edgesVisible}
      />
      <CommandCheckbox
        state={state}
        id="display.hiddenEdges"
        label="Hidden edges (dashed)"
        checked={hiddenEdgesVisible}
      />
      <CommandCheckbox state={state} id="display.grid" label="Grid" checked={gridVisible} />
      {gridVisible && (
        <ChoiceRow
          label="Grid plane"
          name="Grid plane"
          options={GRID_PLANES}
          value={gridPlane}
          onChange={(value) => state.setGridPlane(value)}
        />
      )}
      <CommandCheckbox state={state} id="display.axes" label="Axes" checked={axesVisible} />
    </FormSection>
  );
}

/**
 * The state is passed in because a command's availability depends on it.
 */
interface CommandCheckboxProps extends SectionProps {
  readonly id: string;
  readonly label: string;
  readonly tip?: string | undefined;
  /**
   * Comes from the store and not from the click, so the box changes only when the command has
   * changed the state.
   */
  readonly checked: boolean;
}

function CommandCheckbox({ state, id, label, tip, checked }: CommandCheckboxProps): ReactNode {
  // Undefined when the command is not registered, and then there is no box at all. A command that
  // is registered but disabled still gets a box, greyed out.
  const availability = findCommand(id)?.availability(state);
  if (!availability) return null;
  // A disabled command that gives no reason falls back to the tip, so the title explains why it is
  // off where that is known.
  const { enabled, reason = tip } = availability;
  return (
    <Checkbox
      label={label}
      title={enabled ? tip : reason}
      checked={checked}
      disabled={!enabled}
      onChange={() => runCommandIfEnabled(id)}
    />
  );
}
