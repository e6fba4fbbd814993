/*
 * Renders the touch and pen section. Most rows bind a preference by name and have a fixed hint.
 * The values read at the top make the others fit the situation: the detected input device, whether
 * the tablet layout is in effect, whether a pen has been used, and whether Keep Z up rules out
 * rolling. They come from stores, so a switch in the navigation section shows its effect here at
 * once.
 */
import type { ReactNode } from "react";

import { FormSection } from "#interface/kit/fields/form.tsx";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { ChoiceRow, SwitchRow, usePreference } from "./settings-row.tsx";

/**
 * Words for the values of `environment.touch`, put into the tablet layout hint: "none" gives "This
 * device: mouse and keyboard · …".
 */
const DEVICES = { primary: "touch screen", secondary: "touch screen and mouse", none: "mouse and keyboard" } as const;

export function TouchSettings(): ReactNode {
  const device = useSelected(inputEnvironmentStore, ({ environment }) => DEVICES[environment.touch]);
  // The layout in effect, as opposed to the `tabletLayout` preference: with "Automatic" chosen,
  // the " (on)" in the hint is what tells the outcome. The same flag makes `SettingsRow` write its
  // hints out.
  const isTablet = useSelected(inputEnvironmentStore, ({ tablet }) => tablet);
  // Just read here, to word the hint of the automatic choice for fingers in sketches. The other
  // two choices mean the same with or without a pen.
  const penSeen = usePreference("penSeen");
  // Disables the twist switch and explains why in its hint, but doesn't touch the stored
  // `twistRoll`. The earlier choice is therefore back as soon as Keep Z up is turned off.
  const keepZUp = usePreference("keepZUp");
  // In the "Tools" row the values name the hand and the labels name the side of the tools, so
  // "right" is labelled "Left (right-handed)". They look swapped but belong together: the pen is
  // in the right hand, and the left one taps the tools.
  return (
    <FormSection title="Touch and pen">
      <ChoiceRow
        preference="tabletLayout"
        label="Tablet layout"
        hint={`This device: ${device} · larger targets, labels, number keypad${isTablet ? " (on)" : ""}`}
        choices={[
          { value: "auto", label: "Automatic" },
          { value: "on", label: "On" },
          { value: "off", label: "Off" },
        ]}
      />
      <ChoiceRow
        preference="handedness"
        label="Tools"
        ariaLabel="Tool side"
        hint="The hand without the pen taps the tools"
        choices={[
          { value: "right", label: "Left (right-handed)" },
          { value: "left", label: "Right (left-handed)" },
        ]}
      />
      <ChoiceRow
        preference="fingerDrawing"
        label="Finger in sketches"
        choices={[
          {
            value: "auto",
            label: "Automatic",
            hint: penSeen ? "A pen was used here: the pen draws, fingers navigate" : "Fingers draw until a pen is used",
          },
          { value: "pen", label: "Pen only draws", hint: "Only the pen draws; fingers navigate and select" },
          { value: "touch", label: "Touch draws too", hint: "Fingers draw too; two fingers navigate" },
        ]}
      />
      <SwitchRow
        preference="penShapes"
        label="Pen shapes"
        ariaLabel="Pen strokes become shapes"
        hint="A stroke becomes a line, arc, circle or rectangle"
      />
      <SwitchRow
        preference="scribbleErase"
        label="Scribble to erase"
        hint="Scribbling over sketch curves deletes them"
      />
      <SwitchRow
        preference="palmRejection"
        label="Palm rejection"
        hint="Ignore a hand resting on the screen while the pen is used"
      />
      <ChoiceRow
        preference="numericKeypad"
        label="Number keypad"
        hint="On-screen keypad for values; automatic: with the tablet layout"
        choices={[
          { value: "auto", label: "Automatic" },
          { value: "on", label: "Always" },
          { value: "off", label: "Off" },
        ]}
      />
      <SwitchRow
        preference="touchUndoGestures"
        label="Undo/Redo gestures"
        ariaLabel="Undo and redo gestures"
        hint="Two-finger tap undoes, three-finger tap redoes; or swipe three fingers"
      />
      <SwitchRow
        preference="twistRoll"
        label="Twist to roll"
        hint={keepZUp ? "Off while Keep Z up is on (Navigation)" : "Turning two fingers rolls the view"}
        disabled={keepZUp}
      />
      <SwitchRow preference="touchInertia" label="Inertia" hint="The view keeps gliding after a flick" />
    </FormSection>
  );
}
