/*
 * Turns the bytes of a STEP file into parts in one of two ways. The product structure is parsed
 * from the text, and the walk over it asks the library's reader for shapes. That result stands
 * only if it has parts and they hold no fewer solids than the transfer of the whole file.
 * Otherwise the whole shape is split into parts named after the file.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { readStepProductStructure, type StepProductNode } from "#foundation/formats/step/product-structure.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore } from "#kernel/library/shapes.ts";

import type { ImportResult } from "../imported-part.ts";

import { solidsOrSheet } from "./solids-or-sheet.ts";
import { StepReader } from "./step-reader.ts";
import { walkStructure } from "./walk-structure.ts";

/**
 * The parts of a STEP file with their names, colours and assemblies; without these where its structure is unusable.
 * Those of several solids are taken apart, unless they shall stay whole.
 */
export function importStepParts(oc: Oc, file: Uint8Array, fileName: string, wholeParts = false): ImportResult {
  // Text that can't be parsed ends the import here, while an empty list of roots still leads to
  // the import by hierarchy.
  const roots = rootsOf(file);
  const reader = StepReader.open(oc, file);
  if (!reader) throw new Error("OCCT could not read this STEP file (syntax or schema error)");
  const stem = fileName.replace(/\.(?:step|stp|p21)$/iu, "") || "Import";

  const walked =
    roots.length > 0 ? walkStructure(oc, reader, roots, { stem, wholeParts }) : "the file has no product structure";
  // Needed even after a good walk, as its solids are what the parts are counted against.
  const whole = reader.transferAll();
  const byHierarchy = (reason: string) => importByHierarchy(oc, whole, stem, reason);
  if (typeof walked === "string") return byHierarchy(walked.toLowerCase());
  if (walked.parts.length === 0) return byHierarchy("no part had geometry");

  const countSolids = (shape: TopoDS_Shape | null) => (shape ? [...explore(oc, shape, "TopAbs_SOLID")].length : 0);
  const found = walked.parts.reduce((count, { shape }) => count + countSolids(shape), 0);
  // With 5 solids in the whole and 4 in the parts, one would be lost silently, so the names are
  // given up instead.
  return found < countSolids(whole) ? byHierarchy("some solids belong to no part") : walked;
}

function rootsOf(file: Uint8Array): readonly StepProductNode[] {
  try {
    return readStepProductStructure(new TextDecoder().decode(file)).roots;
  } catch (error) {
    throw new Error(`This is not a readable STEP file (${errorText(error)})`, { cause: error });
  }
}

function importByHierarchy(oc: Oc, whole: TopoDS_Shape | null, stem: string, reason: string): ImportResult {
  if (!whole) throw new Error("The STEP file has no geometry");
  const shapes = solidsOrSheet(oc, whole);
  if (shapes.length === 0) throw new Error("The STEP file has no solid or surface geometry");
  // Two solids of "bracket.stp" become "bracket 1" and "bracket 2", a single one just "bracket".
  return {
    parts: shapes.map((shape, index) => ({ shape, name: shapes.length > 1 ? `${stem} ${index + 1}` : stem })),
    warnings: [`Imported by shape hierarchy (${reason}): names and colours from the file are not applied`],
  };
}
