/*
 * Asks where a pending drawing should be placed as a sketch, in which unit to read it, and whether
 * to connect its end points. The drawing comes from interopStore, and the dialog is there for as
 * long as one is pending. Choices that carry over to the next drawing are held in the outer
 * component, which stays mounted, while the face and unit choices belong to the inner form and
 * start afresh with it. Confirming passes both kinds to confirmDxf; cancelling or closing calls
 * dismissDxf.
 */
import { useId, useRef, useState, type ReactNode } from "react";

import { countText } from "#foundation/basics/text/count-text.ts";
import { UNIT_FACTORS, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { resolveDrawingUnits } from "#foundation/formats/drawings/drawing-units.ts";
import { detectImportFormat } from "#foundation/formats/import-format.ts";
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import type { SelectOption } from "#interface/kit/choices/select-options.ts";
import { Select } from "#interface/kit/choices/select.tsx";
import { LabelledField } from "#interface/kit/fields/field.tsx";
import { focusRefusedField } from "#interface/kit/fields/focus-refused-field.ts";
import { UnitValueField } from "#interface/kit/fields/unit-value-field.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { useSelected } from "#store/use-selected.ts";

import { confirmDxf, dismissDxf, skippedList } from "../imports/import-drawing.ts";
import { interopStore, type PendingDrawing } from "../interop-store.ts";

/** What stays as it was from one drawing to the next. */
interface Habits {
  readonly plane: PrincipalPlane;
  /**
   * In millimetres, measured from the principal plane; a sketch placed on a face does not use it.
   */
  readonly offset: number;
  readonly connect: boolean;
}

const PLANES: readonly SelectOption<PrincipalPlane>[] = [
  { value: "XY", label: "XY plane (top)" },
  { value: "XZ", label: "XZ plane (front)" },
  { value: "YZ", label: "YZ plane (right)" },
];

const UNITS: readonly SelectOption<DisplayUnit>[] = [
  { value: "mm", label: "Millimetres" },
  { value: "cm", label: "Centimetres" },
  { value: "m", label: "Metres" },
  { value: "in", label: "Inches" },
  { value: "ft", label: "Feet" },
];

export function ImportAsSketchDialog(): ReactNode {
  const pending = useSelected(interopStore, (state) => state.dxfPending);
  const [habits, setHabits] = useState<Habits>({ plane: "XY", offset: 0, connect: true });
  const change = (patch: Partial<Habits>): void => setHabits({ ...habits, ...patch });
  // A drawing with another file name gets a new form through the key, which resets the face and
  // unit choices. The habits sit above the key and are kept.
  return pending && <Placement key={pending.fileName} pending={pending} habits={habits} onChange={change} />;
}

/** "3 lines · 1 arc". */
function summaryOf({ drawing }: PendingDrawing): string {
  const counts = new Map<string, number>();
  for (const { kind } of drawing.entities) counts.set(kind, (counts.get(kind) ?? 0) + 1);
  return Array.from(counts, ([kind, count]) => countText(count, kind)).join(" · ");
}

interface PlacementProps {
  readonly pending: PendingDrawing;
  readonly habits: Habits;
  readonly onChange: (patch: Partial<Habits>) => void;
}

function Placement({ pending, habits: { plane, offset, connect }, onChange }: PlacementProps): ReactNode {
  const { fileName, drawing, face } = pending;
  // Starts true so that a face selected before the import is the first suggestion. With no face it
  // has no effect, because onFace is null either way and the remembered plane is used.
  const [wantsFace, setWantsFace] = useState(true);
  const [unit, setUnit] = useState<DisplayUnit | "file">("file");
  const id = useId();
  // This button has the first focus and receives it again when Enter is pressed in the offset
  // field, so a second Enter imports. It is also the starting point from which confirm finds the
  // dialog around it.
  const primary = useRef<HTMLButtonElement>(null);
  const onFace = wantsFace ? face : null;
  const { fileUnit } = resolveDrawingUnits(drawing);
  const faceOption = {
    value: "face",
    label: "Selected face",
    ...(!face && { disabled: true, description: "Select a planar face before importing." }),
  } as const;
  const fileOption = { value: "file", label: fileUnit ? `File: ${fileUnit}` : "File has none: millimetres" } as const;

  const confirm = (): void => {
    // A field with refused text takes the focus and stops the import. Without this the drawing
    // would be placed at the last offset that was committed, not at what the field shows.
    if (focusRefusedField(primary.current?.closest("[role=dialog]"))) return;
    // A null scale leaves the unit to the drawing, and a unit picked in the list overrides it with
    // its factor.
    void confirmDxf({
      plane: onFace ? { kind: "face", face: onFace } : { kind: "plane", plane, offset },
      connect,
      unitScale: unit === "file" ? null : UNIT_FACTORS[unit],
    });
  };
  const actions = (
    <>
      <Button variant="quiet" onClick={dismissDxf}>
        Cancel
      </Button>
      <Button ref={primary} variant="primary" onClick={confirm}>
        Import as sketch
      </Button>
    </>
  );
  const title = `Import ${detectImportFormat(fileName) === "dwg" ? "DWG" : "DXF"}: ${fileName}`;
  return (
    <ModalDialog open title={title} onClose={dismissDxf} actions={actions} initialFocusRef={primary}>
      <div className="kor-import-form">
        <LabelledField label="Place on" inputId={`${id}-plane`}>
          <Select
            id={`${id}-plane`}
            aria-label="Sketch placement"
            options={[...PLANES, faceOption]}
            value={onFace ? "face" : plane}
            onChange={({ target: { value } }) => {
              // Choosing the face does not touch the remembered plane, so that plane is offered
              // again for the next drawing that comes without a face.
              setWantsFace(value === "face");
              if (value !== "face") onChange({ plane: value });
            }}
          />
        </LabelledField>
        {!onFace && (
          <UnitValueField
            label="Plane offset"
            unit="mm"
            value={offset}
            onCommit={(mm) => onChange({ offset: mm })}
            onEnter={() => primary.current?.focus()}
          />
        )}
        <LabelledField label="Units" inputId={`${id}-unit`}>
          <Select
            id={`${id}-unit`}
            aria-label="Drawing units"
            options={[fileOption, ...UNITS]}
            value={unit}
            onChange={({ target }) => setUnit(target.value)}
          />
        </LabelledField>
        <Checkbox
          label="Connect end points (coincident)"
          checked={connect}
          onChange={({ target }) => onChange({ connect: target.checked })}
        />
        <p>{summaryOf(pending)}</p>
        {drawing.skipped.size > 0 && <p className="ov-hint">Not imported: {skippedList(drawing)}</p>}
      </div>
    </ModalDialog>
  );
}
