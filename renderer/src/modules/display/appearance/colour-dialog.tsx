import { useState, type ReactNode } from "react";

import { bodyMaterialIds, bodyOpacities } from "#foundation/model/appearance/body-appearance.ts";
import { MIN_OPACITY } from "#foundation/model/document/project-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { bodyDisplayName } from "#foundation/model/items/items-meta.ts";
import { MATERIALS } from "#foundation/model/materials/catalogue.ts";
import { Button } from "#interface/kit/button.tsx";
import { Callout } from "#interface/kit/callout.tsx";
import { ColourInput } from "#interface/kit/colour-input.tsx";
import { ColourPalette } from "#interface/kit/colour-palette.tsx";
import { TextField } from "#interface/kit/field.tsx";
import { FormRow, FormSection } from "#interface/kit/form.tsx";
import { ModalDialog } from "#interface/kit/modal-dialog.tsx";
import { rightStackClasses } from "#interface/kit/panel-classes.ts";
import { Slider } from "#interface/kit/slider.tsx";
import { useCloseWithProject } from "#interface/kit/use-close-with-project.ts";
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

const QUICK_MATERIAL_IDS = new Set(["pla", "petg", "metal", "resin"]);

const close = (): void => viewDialogStore.getState().setColourDialog(null);

/** The one value that all have; undefined when they differ. */
const common = <Value,>(values: readonly Value[]): Value | undefined =>
  values.every((value) => value === values[0]) ? values[0] : undefined;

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
  useCloseWithProject(close);

  const bodies = evaluation.bodies.filter(({ id }) => bodyIds.includes(id));
  const position = appearanceInsertIndex({ features, rollbackBefore });
  const colour = common(bodies.map(({ color }) => color.toUpperCase())) ?? null;
  const materials = bodyMaterialIds(features, position);
  const material = bodies.length > 0 ? common(bodies.map(({ id }) => materials.get(id) ?? null)) : undefined;
  const opacity = bodyOpacities(features, position).get(bodies[0]?.id ?? "") ?? 1;
  const overrides = bodies.reduce(
    (sum, { id }) => sum + countFaceOverrides(features, position, paintedBody(documentStore.getState(), id), "color"),
    0,
  );
  // Once they are recoloured the hint keeps its room, or a double click would hit the swatch below.
  const [hinted, setHinted] = useState(overrides);
  if (overrides > 0 && overrides !== hinted) setHinted(overrides);

  const settle = (isDone: boolean): boolean => {
    setError(isDone ? null : TOOL_IN_THE_WAY);
    return isDone;
  };
  const paint = (color: string): boolean => settle(applyBodyColour(bodyIds, color));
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
        <CustomColour colour={colour} onPick={paint} onProblem={setError} />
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

function titleFor(bodies: readonly ResultBody[], names: Parameters<typeof bodyDisplayName>[1]["names"]): string {
  const [body, ...others] = bodies;
  return body && others.length === 0
    ? `Appearance of ${bodyDisplayName(body, { names })}`
    : `Appearance of ${bodies.length} bodies`;
}

interface CustomColourProps {
  /** Null while the bodies have none in common. */
  readonly colour: string | null;
  readonly onPick: (color: string) => boolean;
  readonly onProblem: (problem: string) => void;
}

function CustomColour({ colour, onPick, onProblem }: CustomColourProps): ReactNode {
  const [entry, setEntry] = useState({ text: colour ?? "", over: colour });
  if (entry.over !== colour) setEntry({ text: colour ?? "", over: colour });
  const typed = normalizeHexColour(entry.text);
  const show = (text: string): void => setEntry({ text, over: colour });
  const pick = (color: string): void => {
    if (onPick(color)) show(color);
  };
  return (
    <FormRow label="Custom">
      <form
        className={rightStackClasses.line}
        onSubmit={(event) => {
          event.preventDefault();
          if (typed) pick(typed);
          else onProblem("Enter a colour as #RRGGBB.");
        }}
      >
        <TextField
          icon={<span className="ov-colour-preview" style={typed ? { background: typed } : undefined} />}
          aria-label="Custom colour"
          placeholder="#RRGGBB"
          size={9}
          value={entry.text}
          onChange={({ currentTarget }) => show(currentTarget.value)}
        />
        <ColourInput
          aria-label="Pick a colour"
          value={(typed ?? LIGHT_GREY).toLowerCase()}
          onPick={(color) => pick(color.toUpperCase())}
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
  readonly onCommit: (opacity: number) => void;
}

/** Commits once for each drag. */
function Opacity({ value, onCommit }: OpacityProps): ReactNode {
  const [dragged, setDragged] = useState<number | null>(null);
  const settle = (): void => {
    if (dragged === null) return;
    setDragged(null);
    if (Math.abs(dragged / 100 - value) >= 1e-9) onCommit(dragged / 100);
  };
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
