/*
 * Renders the navigation section: mouse preset, wheel direction, orbit centre, projection and
 * field of view. Most rows bind a preference by name. The values read at the top serve the rows
 * that depend on one another: the wheel hint needs the preset as well as its switch, and the
 * slider needs the projection. The mouse check reads the same preferences from the store itself,
 * so it reflects a change made here at the next turn of the wheel.
 */
import type { ReactNode } from "react";

import { MAX_FOV_DEG } from "#foundation/viewing/camera/camera-pose.ts";
import { PROJECTION_MODES } from "#foundation/viewing/camera/field-of-view.ts";
import { isWheelZoomReversed, NAVIGATION_PRESETS, navigationPresetById } from "#foundation/viewing/input/navigation.ts";
import { FormSection } from "#interface/kit/fields/form.tsx";
import { Slider } from "#interface/kit/fields/slider.tsx";

import { MouseCheck } from "./mouse-check.tsx";
import { ChoiceRow, setPreference, SettingsRow, SwitchRow, usePreference } from "./settings-row.tsx";

/** Narrower views are hard to tell from a parallel one. */
const MIN_CHOSEN_FOV_DEG = 15;

export function NavigationSettings(): ReactNode {
  // The preference stores just the id of a preset; the wheel direction has to be worked out from
  // the preset itself.
  const preset = navigationPresetById(usePreference("navigationPreset"));
  // The direction that results from preset and switch together. The hint states this result, not
  // the position of the switch, and is therefore passed as `hint` without an `offHint`.
  // `usePreference` is a hook, but it runs on every render even inside this argument, so the order
  // of hooks holds.
  const isReversed = isWheelZoomReversed(preset, { reverseWheelZoom: usePreference("reverseWheelZoom") });
  // An orthographic view has no field of view, so the slider is disabled and its hint names the
  // projections that use it. The stored angle is left alone and applies again afterwards.
  const isOrthographic = usePreference("projection") === "orthographic";
  // In whole degrees when it comes from the slider, which rounds before storing; the hint can
  // print it as it is.
  const fov = usePreference("fov");
  return (
    <FormSection title="Navigation">
      <ChoiceRow
        preference="navigationPreset"
        label="Mouse preset"
        ariaLabel="Navigation preset"
        choices={NAVIGATION_PRESETS.map(({ id, label, summary }) => ({ value: id, label, hint: summary }))}
      />
      <SwitchRow
        preference="reverseWheelZoom"
        label="Reverse wheel zoom"
        hint={isReversed ? "Wheel towards you zooms in" : "Wheel away from you zooms in"}
      />
      <SettingsRow label="Mouse check" hint="Shows what the browser reports for the wheel and the buttons">
        <MouseCheck />
      </SettingsRow>
      <ChoiceRow
        preference="orbitAround"
        label="Orbit around"
        choices={[
          { value: "cursor", label: "Point under cursor", hint: "The point under the cursor; zoom goes there too" },
          { value: "selection", label: "Selection", hint: "The selection’s centre (else the point under the cursor)" },
          { value: "centre", label: "Screen centre", hint: "The middle of the view" },
        ]}
      />
      <SwitchRow
        preference="keepZUp"
        label="Keep Z up"
        hint="The horizon stays level; the view never rolls"
        offHint="The view can roll (view cube arrows, two-finger twist)"
      />
      <ChoiceRow
        preference="projection"
        label="Projection"
        choices={PROJECTION_MODES.map(({ id, label, hint }) => ({ value: id, label, hint }))}
      />
      <SettingsRow label="Field of view" hint={isOrthographic ? "Perspective and Adaptive only" : `${fov}°`}>
        <Slider
          aria-label="Field of view"
          min={MIN_CHOSEN_FOV_DEG}
          max={MAX_FOV_DEG}
          step={1}
          value={fov}
          valueText={`${fov} degrees`}
          disabled={isOrthographic}
          onValueChange={(degrees) => setPreference("fov", Math.round(degrees))}
        />
      </SettingsRow>
      <SwitchRow preference="animateCamera" label="Animate camera" hint="Smooth transitions between views" />
    </FormSection>
  );
}
