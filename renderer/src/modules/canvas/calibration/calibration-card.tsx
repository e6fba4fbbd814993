/*
 * Shows the card that leads through scaling an image to a known distance. It draws itself from the
 * calibration in the canvas store: the number of picked points chooses the hint, and the second
 * point brings up the distance field. Apply and the field's own commit both end in
 * applyCalibration, which edits the image step and clears the calibration, and that closes the
 * card. Closing the card or pressing Escape clears it without an edit.
 */
import { useEffect, useRef, useState, type ReactNode } from "react";

import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { mmToUnit, unitToMm } from "#foundation/basics/text/display-units.ts";
import type { ReferenceImageFeature } from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { NumberField } from "#interface/kit/fields/number-field.tsx";
import { unitExtraDecimals } from "#interface/kit/fields/number-text.ts";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { usePublishCardStackBottom } from "#interface/tool-card/card-stack-bottom.ts";
import { ToolCard } from "#interface/tool-card/tool-card.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";
import { useSelected } from "#store/use-selected.ts";

import { applyCalibration, cancelCalibration, canvasStore, referenceImageById } from "../canvas-store.ts";

/**
 * Indexed by the number of picked points. The store takes no third point, so the index stays
 * within 0 to 2.
 */
const PROMPTS = [
  "Click the first of two points on the image whose real distance you know.",
  "Click the second point.",
  "Type the real distance between the points, then Apply.",
] as const;

/**
 * In millimetres; the field gets it converted to the unit on display.
 */
const LEAST_DISTANCE = 0.001;

/** Says what to pick on the image, and asks how long that really is. */
export function CalibrationCard(): ReactNode {
  const calibration = useSelected(canvasStore, (state) => state.calibration);
  // Looked up afresh from the document, so the card also goes when the image step is deleted
  // during calibration.
  const image = useSelected(documentStore, (state) => calibration && referenceImageById(state, calibration.featureId));
  useEscapeHandler("tool", cancelCalibration, { active: calibration !== null });
  return calibration && image && <OpenCard image={image} points={calibration.points} />;
}

interface OpenCardProps {
  readonly image: ReferenceImageFeature;
  readonly points: readonly Vec2[];
}

function OpenCard({ image, points }: OpenCardProps): ReactNode {
  const card = useRef<HTMLDivElement>(null);
  usePublishCardStackBottom(card, true);
  const [a, b] = points;
  return (
    <ToolCard
      cardRef={card}
      cardId="calibrateImage"
      title={`Calibrate ${image.name}`}
      hint={PROMPTS[points.length]}
      onClose={cancelCalibration}
      closeLabel="Cancel"
      closeTip="Cancel (Esc)"
      options={[]}
    >
      {a && b && <RealDistance shown={dist2(a, b)} />}
    </ToolCard>
  );
}

/**
 * After a problem the calibration stays as it is, so the card remains open and the user can
 * correct the distance.
 */
function apply(distance: number | null): void {
  const problem = distance === null ? "Enter a valid number." : applyCalibration(distance);
  if (problem !== null) notify(problem, "warning");
}

function RealDistance({ shown }: { readonly shown: number }): ReactNode {
  const unit = useLengthUnit();
  const measured = mmToUnit(shown, unit);
  // Converting to the display unit and back can change the last digits. The untouched value
  // therefore maps to the exact distance, which also lets the Escape handler below compare typed
  // with shown by equality.
  const toMm = (value: number): number => (value === measured ? shown : unitToMm(value, unit));
  /** Null for a text that is no distance. */
  const [typed, setTyped] = useState<number | null>(shown);
  const line = useRef<HTMLDivElement>(null);
  // Runs once, on mount. Selecting the text again on a later render would make the next key
  // overwrite what was just typed.
  useEffect(() => {
    const field = line.current?.querySelector("input");
    field?.focus();
    field?.select();
  }, []);
  // The field has the focus all the time, and would keep the key to itself.
  useEscapeHandler(
    "fieldRevert",
    ({ target }) => {
      // Cancels only if the key came from this line and nothing differs from the measured
      // distance. Otherwise false leaves the key to the field, which takes the typed text back;
      // the next Escape then finds typed equal to shown and cancels.
      const isUnchanged = target instanceof Element && line.current?.contains(target) && typed === shown;
      return isUnchanged ? cancelCalibration() : false;
    },
    { order: 1 },
  );
  return (
    <div ref={line} className={rightStackClasses.line}>
      <NumberField
        aria-label="Real distance"
        unit={unit}
        value={measured}
        precision={2 + unitExtraDecimals(unit)}
        min={mmToUnit(LEAST_DISTANCE, unit)}
        step={mmToUnit(1, unit)}
        commitOnBlur={false}
        onValueChange={(value) => setTyped(value === null ? null : toMm(value))}
        onCommit={(value) => apply(toMm(value))}
      />
      <Button variant="primary" onClick={() => apply(typed)}>
        Apply
      </Button>
    </div>
  );
}
