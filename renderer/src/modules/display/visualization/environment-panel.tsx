/*
 * Draws the controls for the light, the ground and the depth of field. All values come from the
 * environment store, and each control sends back only the fields it changes, so the sliders hold
 * no state of their own. Waiting for a focus point is kept in a separate store, because it is a
 * passing state of the view and not a setting. That wait ends with Escape, with a second click on
 * its button, or when the section is unmounted.
 */
import Crosshair from "lucide-react/icons/crosshair";
import { useEffect, type ReactNode } from "react";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import { FormRow, FormSection } from "#interface/kit/fields/form.tsx";
import { Slider } from "#interface/kit/fields/slider.tsx";
import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { useSelected } from "#store/use-selected.ts";
import { environmentStore } from "#view/scene/surroundings/environment-store.ts";
import { ENVIRONMENT_PRESETS, environmentPreset, type Environment } from "#view/scene/surroundings/environment.ts";

import { focusPickStore, setDepthOfField, setEnvironment, setFocusPick } from "../environment/environment-actions.ts";

/**
 * Reshaped once when the module loads, as the choice row wants value and label where the presets
 * have id and label.
 */
const PRESETS = ENVIRONMENT_PRESETS.map(({ id, label }) => ({ value: id, label }));
const GROUNDS: readonly { readonly value: Environment["ground"]; readonly label: string }[] = [
  { value: "model", label: "Under the model" },
  { value: "xy", label: "At XY" },
  { value: "off", label: "Off" },
];

/**
 * A preset brings its own sun position, so angles set by hand before are replaced. Intensity,
 * ground and background are not sent and so are not touched by the choice.
 */
function choosePreset(id: string): void {
  const { id: preset, sunAzimuth, sunHeight } = environmentPreset(id);
  setEnvironment({ preset, sunAzimuth, sunHeight });
}

/** An open list is closed first. */
function endPick({ target }: KeyboardEvent): boolean {
  // The target is the element with the focus. If it has a list open, false leaves Escape to that
  // list, and the pick goes on until the next press.
  if (target instanceof Element && target.ariaExpanded === "true") return false;
  setFocusPick(false);
  return true;
}

/** The light and the ground, and what is in focus. */
export function EnvironmentPanel(): ReactNode {
  // Takes the whole state, so a change to any setting draws both sections again.
  const environment = useSelected(environmentStore, (state) => state);
  return (
    <>
      <LightSection environment={environment} />
      <FocusSection dof={environment.dof} />
    </>
  );
}

/**
 * The stored azimuth may be negative while the slider runs from 0 to 360, so a negative one is
 * raised by a full turn: −90 stands at 270. Values from 0 up pass unchanged, which keeps 360 at
 * the right end instead of turning it into 0. Intensity is a factor that is spoken as a
 * percentage, so 0.2 to 2 reads as 20 to 200 percent.
 */
function LightSection({ environment }: { readonly environment: Environment }): ReactNode {
  const { preset, sunAzimuth, sunHeight, intensity, ground, background } = environment;
  // Whether the lamps follow the camera belongs to the preset and not to the stored settings.
  // Where they do, direction and height are disabled, while intensity can still be set.
  const { cameraLight } = environmentPreset(preset);
  return (
    <FormSection>
      <ChoiceRow label="Environment" name="Environment" options={PRESETS} value={preset} onChange={choosePreset} />
      <FormRow label={<StudioLightLabel cameraLight={cameraLight}>Light direction</StudioLightLabel>}>
        <Slider
          aria-label="Light direction"
          max={360}
          value={sunAzimuth < 0 ? sunAzimuth + 360 : sunAzimuth}
          valueText={`${Math.round(sunAzimuth)} degrees`}
          disabled={cameraLight}
          onValueChange={(value) => setEnvironment({ sunAzimuth: value })}
        />
      </FormRow>
      <FormRow label={<StudioLightLabel cameraLight={cameraLight}>Sun height</StudioLightLabel>}>
        <Slider
          aria-label="Sun height"
          min={2}
          max={90}
          value={sunHeight}
          valueText={`${Math.round(sunHeight)} degrees`}
          disabled={cameraLight}
          onValueChange={(value) => setEnvironment({ sunHeight: value })}
        />
      </FormRow>
      <FormRow label="Intensity">
        <Slider
          aria-label="Light intensity"
          min={0.2}
          max={2}
          step={0.05}
          value={intensity}
          valueText={`${Math.round(100 * intensity)} percent`}
          onValueChange={(value) => setEnvironment({ intensity: value })}
        />
      </FormRow>
      <ChoiceRow
        label="Ground plane"
        name="Ground plane"
        options={GROUNDS}
        value={ground}
        onChange={(value) => setEnvironment({ ground: value })}
      />
      <Checkbox
        label="Environment background"
        checked={background}
        onChange={() => setEnvironment({ background: !background })}
      />
    </FormSection>
  );
}

/**
 * When the lights do not follow the camera the content is false, so the label stands without an
 * explanation.
 */
const StudioLightLabel = (label: { readonly cameraLight: boolean; readonly children: string }): ReactNode => (
  <Tooltip content={label.cameraLight && "Studio lights move with the camera"} contents>
    <span>{label.children}</span>
  </Tooltip>
);

/**
 * Aperture and blur are rounded to the decimals of their slider steps, one for 0.1 and three for
 * 0.001, so that no floating-point remainder is stored. The blur is a fraction of the image
 * height: 0.015 is read out as 1.5 percent. Setting the focus point to null goes back to the view
 * centre and also removes the button that does it.
 */
function FocusSection({ dof }: Pick<Environment, "dof">): ReactNode {
  const isPicking = useSelected(focusPickStore, ({ isOn }) => isOn);
  // Before the island, which Escape would close with the focus on the button.
  useEscapeHandler("fieldRevert", endPick, { active: isPicking });
  // Without its button nothing would say that the next click in the view selects nothing.
  useEffect(() => () => setFocusPick(false), []);
  // Only the two sliders depend on the checkbox; a focus point can be picked or cleared while
  // depth of field is off.
  return (
    <FormSection title="Depth of field">
      <Checkbox
        label="Depth of field (in Capture)"
        checked={dof.enabled}
        onChange={() => setDepthOfField({ enabled: !dof.enabled })}
      />
      <div className={rightStackClasses.line} data-wrap="">
        <Button
          size="small"
          icon={<Crosshair size={14} />}
          variant={isPicking ? "primary" : "secondary"}
          pressed={isPicking}
          onClick={() => setFocusPick(!isPicking)}
        >
          {isPicking ? "Click a body…" : "Pick focus point"}
        </Button>
        {dof.focusPoint && (
          <Button size="small" variant="quiet" onClick={() => setDepthOfField({ focusPoint: null })}>
            Focus on view centre
          </Button>
        )}
      </div>
      <FormRow label="Aperture">
        <Slider
          aria-label="Aperture (f-number)"
          min={1.4}
          max={22}
          step={0.1}
          value={dof.fStop}
          valueText={`f/${dof.fStop.toFixed(1)}`}
          disabled={!dof.enabled}
          onValueChange={(value) => setDepthOfField({ fStop: roundTo(value, 1) })}
        />
      </FormRow>
      <FormRow label="Blur">
        <Slider
          aria-label="Largest blur"
          min={0.002}
          max={0.03}
          step={0.001}
          value={dof.maxBlur}
          valueText={`${(100 * dof.maxBlur).toFixed(1)} percent of the image height`}
          disabled={!dof.enabled}
          onValueChange={(value) => setDepthOfField({ maxBlur: roundTo(value, 3) })}
        />
      </FormRow>
    </FormSection>
  );
}
