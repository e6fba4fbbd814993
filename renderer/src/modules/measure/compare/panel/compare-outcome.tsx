/*
 * Shows a finished comparison: the verdict with its main numbers, a table of both directions and
 * the colour scale. Everything comes in through the props except the display unit, which is
 * applied to lengths only. Nothing is judged here; the component formats what the result already
 * holds.
 */
import type { ReactNode } from "react";

import { formatLength } from "#foundation/basics/text/display-units.ts";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { historyCardClasses, rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";

import type { CompareResult } from "../engine/compare-types.ts";

import { DeviationColourScale } from "./deviation-colour-scale.tsx";

interface CompareOutcomeProps {
  readonly result: CompareResult;
  readonly range: number;
  readonly isStale: boolean;
}

/**
 * Label and key of each table row. The keys stay literal types through `as const`, which is what
 * lets them index both directions' statistics below.
 */
const ROWS = [
  ["Max", "max"],
  ["Mean", "mean"],
  ["RMS", "rms"],
  ["95 %", "p95"],
  ["Signed mean", "meanSigned"],
  ["Within", "within"],
] as const;

/**
 * Takes a share from 0 to 1: 0.953 becomes "95.3 %".
 */
const percent = (share: number): string => `${(100 * share).toFixed(1)} %`;

/** The verdict, the statistics of both directions and the key to the colours. */
export function CompareOutcome({ result, range, isStale }: CompareOutcomeProps): ReactNode {
  const unit = useLengthUnit();
  // An IoU of null is left out of the verdict line; the note, when there is one, is added to the
  // tooltip.
  const { pass, hausdorff, score, iou, iouNote, bodyToMesh, meshToBody, tolerance } = result;
  const samples = bodyToMesh.samples.toLocaleString("en-US");
  const method = `Body tessellated at 0.025 mm; ${samples} samples per side plus every vertex.`;
  // Counts only while the result is current. A stale one keeps its wording but is muted, and a
  // warning is shown below it.
  const tone = pass ? "success" : "error";
  return (
    <>
      <div role="status" className={historyCardClasses.paramFull}>
        <strong data-state-tone={isStale ? "muted" : tone} title={iouNote ? `${method} IoU: ${iouNote}.` : method}>
          {pass ? "Within tolerance" : "Out of tolerance"}
        </strong>
        <span className="ov-hint">
          max {formatLength(hausdorff, unit)} · score {score}
          {iou !== null && ` · IoU ${percent(iou)}`}
        </span>
      </div>
      {isStale && <Callout tone="warning">Out of date: compare again.</Callout>}
      <table className={rightStackClasses.table}>
        <thead>
          <tr>
            <th scope="col" aria-label="Statistic" />
            <th scope="col">Body→mesh</th>
            <th scope="col">Mesh→body</th>
          </tr>
        </thead>
        <tbody>
          {ROWS.map(([label, key]) => {
            // Within is a share of the surface samples, not a length, so it must not go through
            // the unit conversion.
            const text = (value: number): string => (key === "within" ? percent(value) : formatLength(value, unit));
            return (
              <tr key={key}>
                <th scope="row">{label}</th>
                <td>{text(bodyToMesh[key])}</td>
                <td>{text(meshToBody[key])}</td>
              </tr>
            );
          })}
        </tbody>
      </table>
      <DeviationColourScale tolerance={tolerance} range={range} />
    </>
  );
}
