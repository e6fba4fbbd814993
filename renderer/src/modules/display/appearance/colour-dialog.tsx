/*
 * Shows a modal dialog that paints the chosen bodies with a colour, an opacity or a material. What
 * it displays is derived on each render from the document's features and evaluation, and what the
 * user picks goes through the apply functions, whose refusal appears as an error at the bottom.
 * Local state holds just what the document can't know: the text being typed, a slider drag under
 * way, the error and the last count of recoloured faces. The text field and the hint are brought
 * in line during the render itself.
 */
import { useState, type ReactNode } from "react";

import { bodyMaterialIds, bodyOpacities } from "#foundation/model/appearance/body-appearance.ts";
import { MIN_OPACITY } from "#foundation/model/document/project-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { bodyDisplayName } from "#foundation/model/items/items-meta.ts";
import { MATERIALS } from "#foundation/model/materials/catalogue.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { ColourInput } from "#interface/kit/fields/colour-input.tsx";
import { ColourPalette } from "#interface/kit/fields/colour-palette.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { FormRow, FormSection } from "#interface/kit/fields/form.tsx";
import { Slider } from "#interface/kit/fields/slider.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { useCloseWithProject } from "#interface/kit/layers/use-close-with-project.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { viewDialogStore } from "#interface/shell-ui/view-dialogs.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { openVisualization } from "../visualization/workspace.ts";

import {
  appearanceInsertIndex,
  applyBodyColour,
  applyBodyMaterial,
  applyBodyOpacity,
  paintedBody,
  TOOL_IN_THE_WAY,
} from "./apply-appearance.ts";
import { countFaceOverrides } from "./edit-steps.ts";
import { LIGHT_GREY, normalizeHexColour, QUICK_COLOURS } from "./quick-colours.ts";

/**
 * These are always offered; the material that the bodies wear now joins them further down when it
 * is another one.
 */
const QUICK_MATERIAL_IDS = new Set(["pla", "petg", "metal", "resin"]);

const close = (): void => viewDialogStore.getState().setColourDialog(null);

/** The one value that all have; undefined when they differ. */
const common = <Value,>(values: readonly Value[]): Value | undefined =>
  values.every((value) => value === values[0]) ? values[0] : undefined;

/**
 * The key is made of the body ids, so opening the dialog for other bodies mounts it afresh and no
 * error, typed text or hint is carried over.
 */
export function ColourPanel(): ReactNode {
  const bodyIds = useSelected(viewDialogStore, (dialogs) => dialogs.colourDialogBodyIds);
  return bodyIds && <ColourDialog key={bodyIds.join("\n")} bodyIds={bodyIds} />;
}

/** The look of the bodies, of which each change is a step of the History. */
function ColourDialog({ bodyIds }: { readonly bodyIds: readonly string[] }): ReactNode {
  const features = useSelected(documentStore, (state) => state.features);
  const rollbackBefore = useSelected(documentStore, (state) => state.rollbackBefore);
  const evaluation = useSelected(documentStore, (state) => state.evaluation);
  const names = useSelected(itemsStore, (items) => items.names);
  const [error, setError] = useState<string | null>(null);
  // The body ids mean nothing in another project, so the dialog goes when the project does.
  useCloseWithProject(close);

  // Bodies that the evaluation no longer has are left out of what is shown, and the order is that
  // of the evaluation. The changes below still go to the ids the dialog was opened with.
  const bodies = evaluation.bodies.filter(({ id }) => bodyIds.includes(id));
  const position = appearanceInsertIndex({ features, rollbackBefore });
  // Null when the colours differ, so that no swatch is marked. Upper case makes the comparison
  // ignore how the digits were written.
  const colour = common(bodies.map(({ color }) => color.toUpperCase())) ?? null;
  const materials = bodyMaterialIds(features, position);
  // Null and undefined differ here: null means that none of the bodies has a material and presses
  // the None button, undefined means that they disagree and presses no button. One body in petg
  // and one without a material give undefined.
  const material = bodies.length > 0 ? common(bodies.map(({ id }) => materials.get(id) ?? null)) : undefined;
  // The slider shows the first body's opacity even when the others differ, though a change goes to
  // all. A body without an entry counts as opaque.
  const opacity = bodyOpacities(features, position).get(bodies[0]?.id ?? "") ?? 1;
  // Counts the faces with a colour of their own, which painting the body would overwrite.
  const overrides = bodies.reduce(
    (sum, { id }) => sum + countFaceOverrides(features, position, paintedBody(documentStore.getState(), id), "color"),
    0,
  );
  // Once they are recoloured the hint keeps its room, or a double click would hit the swatch below.
  const [hinted, setHinted] = useState(overrides);
  // Setting state during a render makes React render again at once, and the comparison ends that
  // after one more pass. A count that falls from 1 to 0 leaves hinted at 1: the line stays in the
  // layout, invisible, with its old words.
  if (overrides > 0 && overrides !== hinted) setHinted(overrides);

  // Clears the last error on success, and hands the result on so that a caller can act on it.
  const settle = (isDone: boolean): boolean => {
    setError(isDone ? null : TOOL_IN_THE_WAY);
    return isDone;
  };
  // The text is stored with the body colour it was typed over, which tells whether the bodies have
  // been recoloured since.
  const [custom, setCustom] = useState({ text: colour ?? "", over: colour });
  // A new colour, for instance after an undo, replaces whatever was typed. Between such changes
  // the text is left alone, so half a colour survives other renders.
  if (custom.over !== colour) setCustom({ text: colour ?? "", over: colour });
  const showCustom = (text: string): void => setCustom({ text, over: colour });
  const paint = (color: string): void => {
    // The field is filled in here too, because picking the colour that the bodies already have
    // changes nothing that the check above would notice. A refused change leaves the typed text as
    // it was.
    if (settle(applyBodyColour(bodyIds, color))) showCustom(color);
  };
  // Filtering the catalogue keeps its order and can't list a material twice, even when the current
  // one is also a quick one.
  const offered = MATERIALS.filter(({ id }) => QUICK_MATERIAL_IDS.has(id) || id === material);
  return (
    <ModalDialog
      open
      title={titleFor(bodies, names)}
      onClose={close}
      actions={
        <Button variant="primary" onClick={close}>
          Done
        </Button>
      }
    >
      {hinted > 0 && (
        <p className="ov-hint" style={{ visibility: overrides > 0 ? "visible" : "hidden" }}>
          Also recolours {hinted} {hinted === 1 ? "face that has its" : "faces that have their"} own colour.
        </p>
      )}
      <FormSection title="Colour">
        <ColourPalette aria-label="Palette" colours={QUICK_COLOURS} value={colour} onPick={paint} />
        <CustomColour text={custom.text} onType={showCustom} onPick={paint} onProblem={setError} />
      </FormSection>
      <FormSection>
        <Opacity value={opacity} onCommit={(value) => settle(applyBodyOpacity(bodyIds, value))} />
      </FormSection>
      <FormSection title="Material">
        <div className={rightStackClasses.line} data-wrap="">
          {[{ id: null, name: "None" }, ...offered].map(({ id, name }) => (
            <Button
              key={name}
              size="small"
              pressed={id === material}
              onClick={() => settle(applyBodyMaterial(bodyIds, id))}
            >
              {name}
            </Button>
          ))}
          <Button
            size="small"
            variant="quiet"
            onClick={() => {
              close();
              openVisualization("materials");
            }}
          >
            More materials…
          </Button>
        </div>
      </FormSection>
      {error !== null && <Callout>{error}</Callout>}
    </ModalDialog>
  );
}

/**
 * Names the body when there is exactly one and gives the count otherwise, also for none.
 */
function titleFor(bodies: readonly ResultBody[], names: Parameters<typeof bodyDisplayName>[1]["names"]): string {
  const [body, ...others] = bodies;
  return body && others.length === 0
    ? `Appearance of ${bodyDisplayName(body, { names })}`
    : `Appearance of ${bodies.length} bodies`;
}

interface CustomColourProps {
  readonly text: string;
  readonly onType: (text: string) => void;
  readonly onPick: (color: string) => void;
  readonly onProblem: (problem: string) => void;
}

function CustomColour({ text, onType, onPick, onProblem }: CustomColourProps): ReactNode {
  // One normalized value serves the preview, the colour picker and the submit. By the rules of the
  // field 3a7 becomes #33AA77, while 3a7b gives nothing and leaves the preview without a colour.
  const typed = normalizeHexColour(text);
  return (
    <FormRow label="Custom">
      <form
        className={rightStackClasses.line}
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page again. Enter
          // in the field and the Apply button both arrive here.
          event.preventDefault();
          if (typed) onPick(typed);
          else onProblem("Enter a colour as #RRGGBB.");
        }}
      >
        <TextField
          icon={<span className="ov-colour-preview" style={typed ? { background: typed } : undefined} />}
          aria-label="Custom colour"
          placeholder="#RRGGBB"
          size={9}
          value={text}
          onChange={({ currentTarget }) => onType(currentTarget.value)}
        />
        <ColourInput
          aria-label="Pick a colour"
          value={(typed ?? LIGHT_GREY).toLowerCase()}
          onPick={(color) => onPick(color.toUpperCase())}
        />
        <Button type="submit" size="small">
          Apply
        </Button>
      </form>
    </FormRow>
  );
}

interface OpacityProps {
  /** At most 1. */
  readonly value: number;
  /**
   * Gets a fraction, not the percentage that the slider works with.
   */
  readonly onCommit: (opacity: number) => void;
}

/** Commits once for each drag. */
function Opacity({ value, onCommit }: OpacityProps): ReactNode {
  // Holds the percentage while the slider moves; null means that the value of the document is
  // shown.
  const [dragged, setDragged] = useState<number | null>(null);
  const settle = (): void => {
    // Releasing the pointer or a key and leaving the slider can all follow one drag. The first of
    // them commits and clears the drag, so the others end here and add no second step.
    if (dragged === null) return;
    setDragged(null);
    // Returning to the start makes no step: 97 against a stored 0.97 differs by less than the
    // tolerance, which is there for rounding errors in the fractions.
    if (Math.abs(dragged / 100 - value) >= 1e-9) onCommit(dragged / 100);
  };
  // Rounding hides floating-point remainders: 100 * 0.29 is 28.999999999999996 and would be shown
  // that way.
  const percent = dragged ?? Math.round(100 * value);
  return (
    <FormRow label="Opacity">
      <Slider
        aria-label="Opacity"
        min={100 * MIN_OPACITY}
        max={100}
        value={percent}
        valueText={`${percent} %`}
        onValueChange={setDragged}
        onPointerUp={settle}
        onKeyUp={settle}
        onBlur={settle}
      />
      <span className={rightStackClasses.rowDetail}>{percent} %</span>
    </FormRow>
  );
}
