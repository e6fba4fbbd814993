import type { TopLoc_Location } from "replicad-opencascadejs";

import type { StepProductNode } from "#foundation/formats/step/product-structure.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";

import { uniqueNames, type ImportedPart, type ImportResult } from "../imported-part.ts";

import { solidsOrSheet } from "./solids-or-sheet.ts";
import type { StepReader } from "./step-reader.ts";

/** So the CAD library calls what it writes without a name, as do the many programs built on it. */
const NAMELESS = /^Open CASCADE STEP translator /u;

/** The parts of the file's assemblies, each in its place; or why the walk had to stop. There may be no parts. */
export function walkStructure(
  oc: Oc,
  reader: StepReader,
  roots: readonly StepProductNode[],
  { stem, wholeParts }: { readonly stem: string; readonly wholeParts: boolean },
): ImportResult | string {
  const parts: ImportedPart[] = [];
  const warnings: string[] = [];
  // Bodies of this program may share a name.
  const newNames = wholeParts ? () => (name: string) => name : uniqueNames;

  function addLeaf(shape: TopoDS_Shape | null, { color }: StepProductNode, name: string, path: readonly string[]) {
    const pieces = shape ? solidsOrSheet(oc, shape) : [];
    const shapes = wholeParts && shape && pieces.length > 1 ? [shape] : pieces;
    if (shapes.length === 0) warnings.push(`"${name}" has no solid or surface geometry`);
    for (const [index, part] of shapes.entries()) {
      parts.push({ shape: part, name: shapes.length > 1 ? `${name} (${index + 1})` : name, color, path });
    }
  }

  function walk(assembly: StepProductNode, path: readonly string[], place: TopLoc_Location): string | null {
    const [folderName, partName] = [newNames(), newNames()];
    for (const { nauo, nauoIndex, instanceName, node } of assembly.children) {
      const isAssembly = node.children.length > 0;
      const usual = NAMELESS.test(node.name) ? "" : node.name || instanceName;
      // Copies of one body are one part in the file, but each has a name of its own.
      const given = (wholeParts && instanceName) || usual;
      const name = (isAssembly ? folderName : partName)(given || "Part");
      const shape = reader.transfer(nauo, nauoIndex);
      if (!shape && (isAssembly || node.hasShape)) return `Component "${name}" could not be transferred`;
      if (shape && isAssembly) {
        const stop = walk(node, [...path, name], place.Multiplied(shape.Location()));
        if (stop !== null) return stop;
      } else {
        addLeaf(shape?.Moved(place, false) ?? null, node, name, path);
      }
    }
    return null;
  }

  const rootName = newNames();
  // Files list materials and documents as products too.
  for (const root of roots.filter(({ hasShape, children }) => hasShape || children.length > 0)) {
    const name = rootName(NAMELESS.test(root.name) ? stem : root.name || stem);
    if (root.children.length > 0) {
      const stop = walk(root, [name], new oc.TopLoc_Location());
      if (stop !== null) return stop;
    } else {
      const shape = reader.transfer(root.pd, root.pdIndex);
      if (!shape) return `Part "${name}" could not be transferred`;
      addLeaf(shape, root, name, []);
    }
  }
  return { parts, warnings };
}
