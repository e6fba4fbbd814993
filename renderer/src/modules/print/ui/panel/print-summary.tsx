/*
 * Sums up one finished report: the totals for volume, mass, cost and support first, then a row of
 * verdicts for each body. It computes no geometry; the numbers come from the report and are only
 * converted and formatted here.
 */
import type { ReactNode } from "react";

import { countText } from "#foundation/basics/text/count-text.ts";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";

import { sizeText } from "../../analysis/print-finding.ts";
import { LEAST_SUPPORT_VOLUME, type PrintBodyReport, type PrintReport } from "../../analysis/print-report.ts";

import { formatPanelNumber } from "./panel-number.ts";

const SUPPORT_TIP =
  "Estimate: each overhang's prism down to the plate (an upper bound, a cost signal, not a slicer figure).";

/**
 * A cubic centimetre holds 1000 mm³, so 12,500 mm³ is formatted from 12.5.
 */
const cubicCentimetres = (volumeMm3: number): string => `${formatPanelNumber(volumeMm3 / 1000, 2)} cm³`;

const Total = ({
  value,
  label,
  tip,
}: {
  readonly value: string;
  readonly label: string;
  readonly tip?: string;
}): ReactNode => (
  <Tooltip content={tip} contents>
    <div className={rightStackClasses.rowLines}>
      <strong>{value}</strong>
      <small>{label}</small>
    </div>
  </Tooltip>
);

/**
 * The mark carries the result as well as the tone, so the verdict can be read without telling the
 * colours apart. The tip gives the reason or the numbers behind it.
 */
const Verdict = ({
  isGood,
  word,
  tip,
}: {
  readonly isGood: boolean;
  readonly word: string;
  readonly tip: string;
}): ReactNode => (
  <Tooltip content={tip} contents>
    <span className={rightStackClasses.rowDetail}>
      <span data-state-tone={isGood ? "success" : "error"}>{isGood ? "✓" : "✕"}</span> {word}
    </span>
  </Tooltip>
);

function BodyRow({ body }: { readonly body: PrintBodyReport }): ReactNode {
  const { name, brepValid, watertight, buildVolume, size } = body;
  // Shown only as the tip of a failed "Closed" verdict, where it tells which kind of edge keeps
  // the mesh from being watertight.
  const faults = `${body.boundaryEdges} open, ${body.nonManifoldEdges} non-manifold, ${body.inconsistentEdges} flipped edges`;
  return (
    <div className={rightStackClasses.row}>
      <span className={rightStackClasses.rowName} title={name}>
        {name}
      </span>
      <Verdict isGood={brepValid} word="B-rep" tip={brepValid ? "B-rep valid (BRepCheck)" : "B-rep check failed"} />
      <Verdict isGood={watertight} word="Closed" tip={watertight ? "Watertight, manifold mesh" : faults} />
      {buildVolume && (
        <Verdict isGood={buildVolume.fits} word="Fits" tip={`${sizeText(size, 1)} in ${sizeText(buildVolume.size)}`} />
      )}
    </div>
  );
}

/** Labelled by the report's own settings, so that numbers and labels agree while a new analysis is under way. */
export function PrintSummary({ report: { totals, bodies, settings } }: { readonly report: PrintReport }): ReactNode {
  // Both volumes are in mm³, so their ratio below needs no conversion.
  const { volumeMm3, supportVolumeMm3 } = totals;
  const { material, currency, costPerKg } = settings;
  // Support as a percentage of the part's own volume: 2000 mm³ of support on 8000 mm³ gives ", 25
  // %". It can exceed 100 %. A volume of zero leaves the share out instead of dividing by it. The
  // text starts with a comma because it is appended to the word "support", and it is seen only
  // when the support volume is above the least one worth showing.
  const share = volumeMm3 > 0 ? `, ${formatPanelNumber((100 * supportVolumeMm3) / volumeMm3, 0)} %` : "";
  return (
    <section aria-label="Summary">
      <div className={rightStackClasses.stack}>
        <div className={rightStackClasses.pairs}>
          <Total value={cubicCentimetres(volumeMm3)} label={countText(totals.bodies, "body", "bodies")} />
          <Total
            value={`${formatPanelNumber(totals.massG)} g`}
            label={`${material === "custom" ? "Custom" : material}, solid`}
          />
          <Total value={`${totals.cost.toFixed(2)} ${currency}`} label={`at ${costPerKg.toFixed(2)}/kg`} />
          {supportVolumeMm3 > LEAST_SUPPORT_VOLUME && (
            <Total value={`≈ ${cubicCentimetres(supportVolumeMm3)}`} label={`support${share}`} tip={SUPPORT_TIP} />
          )}
        </div>
      </div>
      {bodies.map((body) => (
        <BodyRow key={body.bodyId} body={body} />
      ))}
    </section>
  );
}
