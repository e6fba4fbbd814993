/*
 * Turns the measured reports of the bodies into findings with readable messages. For each body
 * three generators yield remarks on its soundness, its supports and its small features,
 * `findingOf` adds an id and the body to each, and the lists are merged at the end. No geometry is
 * measured here: the values and flags come from the reports, the limits from the settings, the
 * process and a few constants.
 */
import { countText } from "#foundation/basics/text/count-text.ts";

import { printProcessById } from "../settings/print-processes.ts";
import type { PrintSettings } from "../settings/print-settings.ts";

import { isBalancing, PLATE_TOLERANCE_MM } from "./overhangs.ts";
import { mergeFindings, numberText, sizeText, type PrintFinding } from "./print-finding.ts";
import { LEAST_SUPPORT_VOLUME, type PrintBodyReport } from "./print-report.ts";

/**
 * Holds for each body by itself.
 */
const MAX_OVERHANG_FINDINGS = 40;
/**
 * A diagonal outside this range makes the units suspect.
 */
const PLAUSIBLE_DIAGONAL_MM = { min: 1, max: 2000 };

interface Remark extends Pick<PrintFinding, "kind" | "severity" | "message" | "value"> {
  /** Of a kind that each face may have for itself. */
  readonly face?: string;
  readonly faceKeys?: readonly string[];
}

/**
 * The id is made of kind and body, and of the face if there is one, as in `smallHole:b1:f3`. A
 * kind without `face` may therefore come only once for a body, or two findings would share an id.
 */
const findingOf = ({ bodyId, name }: PrintBodyReport, { face, faceKeys = [], ...remark }: Remark): PrintFinding => ({
  id: `${remark.kind}:${bodyId}${face === undefined ? "" : `:${face}`}`,
  ...remark,
  bodyId,
  bodyName: name,
  faceKeys: face === undefined ? faceKeys : [face],
});

export function printFindings(reports: readonly PrintBodyReport[], settings: PrintSettings): readonly PrintFinding[] {
  const { label, powderBed, needsSupports } = printProcessById[settings.process];
  const byBody = reports.map((report, index) => {
    const remarks = [...onSoundness(report), ...onSupports(report, settings), ...onSmallFeatures(report, settings)];
    const findings = remarks.map((remark) => findingOf(report, remark));
    // Concerns the whole print, so it is added once, with the first body, under an id that names
    // no body. Powder processes that still need supports don't get it.
    if (index === 0 && powderBed && !needsSupports) {
      const message = `${label}: the powder supports every face, so overhangs are not flagged. Trapped powder in closed cavities is not checked: hollow parts need escape holes.`;
      findings.push({
        ...findingOf(report, { kind: "trappedPowder", severity: "info", message }),
        id: "trappedPowder:all",
      });
    }
    return findings;
  });
  return mergeFindings(...byBody);
}

function* onSoundness(report: PrintBodyReport): Generator<Remark> {
  const { diagonalMm: value, buildVolume, size, min, support, overhang, contactAreaMm2 } = report;
  // A part of 50 mm modelled in metres measures 0.05 here. A diagonal of 0 gets no remark.
  if (value > 0 && value < PLAUSIBLE_DIAGONAL_MM.min) {
    const message = `Only ${numberText(value, 4)} mm across: probably modelled in metres or inches. Scale to millimetres before trusting walls, overhangs and supports.`;
    yield { kind: "unitsSuspect", severity: "warning", value, message };
  }
  if (value > PLAUSIBLE_DIAGONAL_MM.max) {
    const message = `${numberText(value / 1000)} m across: probably not in millimetres. Check the units before printing.`;
    yield { kind: "unitsSuspect", severity: "warning", value, message };
  }
  if (!report.brepValid) {
    const message = "Invalid B-rep (kernel check failed): exports may not slice correctly.";
    yield { kind: "invalidBrep", severity: "error", message };
  }
  if (!report.watertight) {
    const faults = {
      open: report.boundaryEdges,
      "non-manifold": report.nonManifoldEdges,
      flipped: report.inconsistentEdges,
    };
    // Names only the faults that occur: 3 open, 0 non-manifold and 2 flipped give "3 open edges, 2
    // flipped edges".
    const parts = Object.entries(faults).flatMap(([fault, count]) => (count > 0 ? `${count} ${fault} edges` : []));
    yield { kind: "notWatertight", severity: "error", message: `Mesh is not watertight (${parts.join(", ")}).` };
  }
  // Without a known build volume there is nothing to compare, and no remark is made.
  if (buildVolume && !buildVolume.fits) {
    const [part, volume] = [sizeText(size, 1), `the ${sizeText(buildVolume.size)} build volume`];
    yield buildVolume.fitsRotated
      ? { kind: "buildVolume", severity: "warning", message: `${part} fits ${volume} only rotated 90° about Z.` }
      : { kind: "buildVolume", severity: "error", message: `${part} does not fit ${volume}.` };
  }
  // Comes before the test of the height, so a body that balances gets this warning alone. Where
  // the process needs no supports, `support` is null and only the height counts.
  if (support && isBalancing({ overhangAreaMm2: overhang.areaMm2, contactAreaMm2 })) {
    const message = "Only an edge or a point touches the plate: the print won't hold. Lay a flat side on it.";
    yield { kind: "notOnPlate", severity: "warning", message };
  } else if (Math.abs(min[2]) > PLATE_TOLERANCE_MM) {
    const message = `Lowest point at Z = ${numberText(min[2])} mm, not on the plate (slicers drop it to Z = 0).`;
    yield { kind: "notOnPlate", severity: "info", value: min[2], message };
  }
}

function* onSupports({ overhang, support }: PrintBodyReport, settings: PrintSettings): Generator<Remark> {
  const { id, label, limits } = printProcessById[settings.process];
  const angle = `${numberText(settings.overhangAngleDeg, 0)}°`;
  // Where the process has a self-supporting angle and is not "fdm", the limit is given both ways:
  // 50° from vertical is also 40° from horizontal.
  const threshold =
    id === "fdm" || !limits.selfSupportingDeg
      ? angle
      : `${angle} from vertical (${label}: self-supporting ≥ ${numberText(90 - settings.overhangAngleDeg, 0)}° from horizontal)`;
  // Takes the first faces in the order of the analysis; those beyond the limit get no finding of
  // their own.
  for (const { faceKey, area, value } of overhang.faces.slice(0, MAX_OVERHANG_FINDINGS)) {
    const message = `Overhang ${numberText(value, 0)}° > ${threshold}, ${numberText(area, 1)} mm² needs support.`;
    yield { kind: "overhang", severity: "warning", face: faceKey, value, message };
  }
  // Volumes up to the least one are passed over, as is a process without supports.
  if (support && support.volumeMm3 > LEAST_SUPPORT_VOLUME) {
    const { volumeMm3: value, ratioPct } = support;
    // From 1000 mm³ on the text changes to cm³, so 2500 reads as 2.5 cm³, while `value` stays in
    // mm³.
    const volume = value >= 1000 ? `${numberText(value / 1000)} cm³` : `${numberText(value, 1)} mm³`;
    const advice = ratioPct > 30 ? "; over 30 % usually pays to reorient" : "";
    const message = `Support estimate ≈ ${volume} (${numberText(ratioPct, 1)} % of the part): an upper bound from the overhangs down to the plate${advice}.`;
    yield { kind: "supportVolume", severity: "info", value, message };
  }
}

function* onSmallFeatures(report: PrintBodyReport, settings: PrintSettings): Generator<Remark> {
  const { thinWall, cylinders, sliverFaces } = report;
  const { id, label } = printProcessById[settings.process];
  // Gives for example "0.5 mm < 0.8 mm"; processes other than "fdm" add their label and the name
  // of the limit.
  const below = (value: number, minimum: number, limit: string): string =>
    `${numberText(value)} mm < ${numberText(minimum)} mm${id === "fdm" ? "" : ` (${label} ${limit})`}`;
  const severity = "warning";

  // One remark covers all thin faces. Its value is that of the first, so "down to" holds only if
  // the list begins with the thinnest.
  if (thinWall.faces[0]) {
    const { value } = thinWall.faces[0];
    const faceKeys = thinWall.faces.map(({ faceKey }) => faceKey);
    const message = `Walls down to ${below(value, settings.minWallMm, "min. supported wall")} on ${countText(faceKeys.length, "face")}.`;
    yield { kind: "thinWall", severity, faceKeys, value, message };
  }
  // Unlike thin walls, each flagged hole or pin gets a remark of its own, since each is tied to
  // one face. The flag was set when they were measured; the minimum serves only the text here.
  for (const { faceKey: face, kind, diameterMm: value, flagged } of cylinders) {
    if (flagged && kind === "hole") {
      const message = `Hole Ø${below(value, settings.minHoleMm, "min. hole")}: may close up when printed.`;
      yield { kind: "smallHole", severity, face, value, message };
    } else if (flagged) {
      const message = `Pin Ø${below(value, settings.minPinMm, "min. feature")}: fragile when printed.`;
      yield { kind: "smallPin", severity, face, value, message };
    }
  }
  // As with the walls, a single remark names all faces and takes its width from the first, which
  // has to be the narrowest.
  if (sliverFaces[0]) {
    const { value } = sliverFaces[0];
    const faceKeys = sliverFaces.map(({ faceKey }) => faceKey);
    const message = `${countText(faceKeys.length, "narrow sliver face")} (down to ${numberText(value)} mm wide): often a slightly misaligned boolean or unintended step.`;
    yield { kind: "sliverFace", severity, faceKeys, value, message };
  }
}
