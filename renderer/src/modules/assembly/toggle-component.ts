/*
 * Flips one setting of a component through changeAssembly. The new value follows from the record
 * passed in, and a print setting other than "inPlace" turns into "inPlace".
 */
import type { AssemblyComponent } from "#foundation/model/assembly/assembly-document.ts";
import { updateComponent } from "#foundation/model/assembly/edits/components.ts";

import { changeAssembly } from "./run-assembly-edit.ts";

export function toggleGrounded({ id, grounded }: AssemblyComponent): void {
  changeAssembly((assembly) => updateComponent(assembly, id, { grounded: !grounded }));
}

export function togglePrintInPlace({ id, print }: AssemblyComponent): void {
  changeAssembly((assembly) => updateComponent(assembly, id, { print: print === "inPlace" ? "separate" : "inPlace" }));
}
