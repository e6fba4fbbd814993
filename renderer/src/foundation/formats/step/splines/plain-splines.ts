import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { pointsOf } from "../points.ts";
import { scanStepFile } from "../scan-step-file.ts";
import { numberOf, recordsOfType, refOf, type StepParameter, type StepRecord } from "../step-record.ts";

import { ANGLE_UNIT_TYPES, angleUnitOf } from "./angle-unit.ts";
import { PlainForms, type PlainForm } from "./plain-forms.ts";
import { SPLINE_TYPES } from "./read-splines.ts";
import { StatementWriter } from "./statement-writer.ts";

const UNCERTAINTY = "UNCERTAINTY_MEASURE_WITH_UNIT";
const WANTED = new Set([...SPLINE_TYPES, UNCERTAINTY, ...ANGLE_UNIT_TYPES]);

/** Curves that are given a second time within their surfaces. */
const SURFACE_CURVE =
  /#(\d+)\s*=\s*(SURFACE|SEAM|INTERSECTION)_CURVE\s*\(\s*(?:(?:'[^']*')+|\$)\s*,\s*#(\d+)\s*,\s*\(\s*#(\d+)/gu;
const CURVE_ON_SURFACE = /#(\d+)\s*=\s*PCURVE\s*\(\s*(?:(?:'[^']*')+|\$)\s*,\s*#(\d+)/gu;
// A file has so many edges and faces that they are found without reading all of it.
const FACE_OR_EDGE = /\b(?:ADVANCED_FACE|FACE_SURFACE|EDGE_CURVE)\s*\(\s*(?:(?:'[^']*')+|\$)[^';]*;/gu;
/** The surface of a face, or the curve of an edge, and whether both look the same way. */
const GEOMETRY = /#(\d+)(\s*,\s*)\.([TF])\.(?=\s*\)\s*;$)/u;

/**
 * The file with planes, cylinders, cones, spheres, tori, lines and circles in place of the splines that some programs
 * write for them; undefined where it has none. Every face and edge stays, in its order.
 */
export function withPlainSplines(text: string): string | undefined {
  if (!/B_SPLINE_|UNIFORM_|BEZIER_/u.test(text)) return undefined;
  const { records, highestId, end } = scanStepFile(text, WANTED);
  const writer = new StatementWriter(highestId, angleUnitOf(records));
  const uncertainties = [...recordsOfType(records.values(), [UNCERTAINTY])].map(({ values }) => numberOf(values[0]));
  const forms = new PlainForms(
    writer,
    splinePoints(text, records),
    Math.min(...uncertainties.map((value = 0) => value)),
  );
  const plain = new Map<number, PlainForm>();
  const addForms = (formOf: (record: StepRecord) => PlainForm | null): void => {
    for (const record of records.values()) {
      const form = formOf(record);
      if (form) plain.set(record.id, form);
    }
  };
  addForms((record) => forms.ofSurface(record));
  addForms((record) => forms.ofCurve(record));
  if (plain.size === 0) return undefined;
  const onPlainSurface = new Set<string | undefined>();
  for (const [, id, surface] of text.matchAll(CURVE_ON_SURFACE)) if (plain.has(Number(surface))) onPlainSurface.add(id);
  for (const [, id, type, curve, first] of text.matchAll(SURFACE_CURVE)) {
    const form = plain.get(Number(curve));
    // The seam of any other surface has to stay exactly where the file puts it.
    if (form && (type !== "SEAM" || onPlainSurface.has(first))) plain.set(Number(id), form);
  }
  const faceOrEdge = (statement: string): string =>
    statement.replace(GEOMETRY, (geometry, id: string, comma: string, sense: string) => {
      const form = plain.get(Number(id));
      return form ? `#${form.id}${comma}.${(sense === "T") === form.isTurned ? "F" : "T"}.` : geometry;
    });
  return text.slice(0, end).replaceAll(FACE_OR_EDGE, faceOrEdge) + writer.text + text.slice(end);
}

/** Those that the splines refer to. */
const splinePoints = (text: string, records: ReadonlyMap<number, StepRecord>): ReadonlyMap<number, Vec3> =>
  pointsOf(text, new Set([...records.values()].flatMap(({ parts }) => refsWithin([...parts.values()]))));

const refsWithin = (value: StepParameter): readonly number[] =>
  Array.isArray(value) ? value.flatMap(refsWithin) : [refOf(value) ?? []].flat();
