import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";

import type { Oc } from "../../library/oc.ts";
import type { StepExportOptions } from "../../protocol/export-options.ts";
import type { StepExportBody } from "../../session/exports.ts";
import type { ModelOperations } from "../../session/model-operations.ts";

import { arrangeBodies } from "./arrange-bodies.ts";
import { stepDocument } from "./step-document.ts";

const UNITS: Readonly<Record<DisplayUnit, string>> = { mm: "MM", cm: "CM", m: "M", in: "INCH", ft: "FT" };
const SCHEMAS = { AP203: 3, AP214: 4, AP242: 5 };
const FILE = "export.step";

/** Writes bodies to a STEP file: with names, colours and assemblies, and each copied part once. */
export const writeStep = (({ context: { oc } }, bodies, options) =>
  writeStepFile(oc, bodies, options)) satisfies ModelOperations["writeStep"];

function writeStepFile(oc: Oc, bodies: readonly StepExportBody[], options: StepExportOptions): Uint8Array {
  const { names = {}, assembly, unit = "mm", schema = "AP242" } = options;
  const named = bodies.map((body) => ({ ...body, name: names[body.id]?.trim() || body.name }));
  const document = stepDocument(oc, arrangeBodies(named, options));
  // A new one for each file: a writer remembers all that it has written, and puts it into its next file too.
  const writer = new oc.STEPCAFControl_Writer(new oc.XSControl_WorkSession(), false);
  writer.SetColorMode(true);
  writer.SetNameMode(true);
  writer.SetLayerMode(true);
  // The library ignores these until it has made a writer.
  const { Interface_Static: settings } = oc;
  settings.SetCVal("xstep.cascade.unit", "MM");
  settings.SetCVal("write.step.unit", UNITS[unit]);
  settings.SetIVal("write.surfacecurve.mode", 1);
  settings.SetIVal("write.precision.mode", 0);
  settings.SetIVal("write.step.assembly", assembly || bodies.some(({ occurrence }) => occurrence) ? 1 : 2);
  settings.SetIVal("write.step.schema", SCHEMAS[schema]);
  if (!writer.Perform(document, FILE, new oc.Message_ProgressRange())) {
    throw new Error("OCCT could not write the STEP file");
  }
  const bytes = oc.FS.readFile(`/${FILE}`);
  oc.FS.unlink(`/${FILE}`);
  return bytes;
}
