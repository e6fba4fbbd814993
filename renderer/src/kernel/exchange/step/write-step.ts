import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { withoutBallSeams } from "#foundation/formats/step/without-ball-seams.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { StepExportOptions } from "#kernel/protocol/export-options.ts";

import type { StepExportBody } from "../exports.ts";

import { arrangeBodies } from "./arrange-bodies.ts";
import { lostBodies } from "./lost-bodies.ts";
import { shareCorners } from "./share-corners.ts";
import { stepDocument } from "./step-document.ts";
import { turnMirroredOffsets } from "./turn-mirrored-offsets.ts";
import { turnTorusBorders } from "./turn-torus-borders.ts";

const UNITS: Readonly<Record<DisplayUnit, string>> = { mm: "MM", cm: "CM", m: "M", in: "INCH", ft: "FT" };
const SCHEMAS = { AP203: 3, AP214: 4, AP242: 5 };
const FILE = "export.step";
const encoder = new TextEncoder();
/** Readers compute the borders of these anew without trouble. */
const PLAIN_SURFACES: ReadonlySet<string> = new Set(["plane", "cylinder", "cone", "sphere"]);

/**
 * Writes bodies to a STEP file: with names, colours and assemblies, and each copied part once. Fails where a sound body
 * would reach others broken.
 */
export function writeStep(
  { context }: { readonly context: KernelContext },
  bodies: readonly StepExportBody[],
  options: StepExportOptions,
): Uint8Array {
  const { oc } = context;
  const named = bodies.map((body) => ({ ...body, name: options.names?.[body.id]?.trim() || body.name }));
  // One that is unsound already has nothing to lose.
  const sound = named.filter(({ shape }) => context.isSolidValid(shape));
  const usual = textOfFile(oc, named, options, "withSurfaceCurves");
  let file = encoder.encode(usual);
  if (sound.length === 0) return file;
  if (!turnMirroredOffsets(usual) && lostBodies(context, sound, file).length === 0) return file;

  // Where blends run out to a point, readers do better with the edges alone.
  const bare = textOfFile(oc, named, options, "edgesAlone");
  const turned = turnMirroredOffsets(bare) ?? bare;
  let lost: readonly StepExportBody[] = [];
  for (const way of [() => turned, () => shareCorners(turned)]) {
    file = encoder.encode(way());
    lost = lostBodies(context, sound, file);
    if (lost.length === 0) return file;
  }
  // A plain body opens all the same, with borders that cross by a hair.
  const spoilt = lostBodies(context, lost, file, ({ shape }) => hasFreeForm(context, shape));
  if (spoilt.length === 0) return file;
  throw new Error(
    `${spoilt.map(({ name }) => `"${name}"`).join(", ")} would be damaged in a STEP file. ` +
      "Export the other bodies alone, and this as a mesh, or change its fillets or walls a little",
  );
}

const hasFreeForm = ({ describeShape }: KernelContext, shape: TopoDS_Shape): boolean =>
  describeShape(shape).some(({ surface }) => !PLAIN_SURFACES.has(surface));

function textOfFile(
  oc: Oc,
  bodies: readonly StepExportBody[],
  options: StepExportOptions,
  borders: "withSurfaceCurves" | "edgesAlone",
): string {
  const { assembly, unit = "mm", schema = "AP242" } = options;
  const document = stepDocument(oc, arrangeBodies(bodies, options));
  // A new one for each file: a writer remembers all that it has written, and puts it into its next file too.
  const writer = new oc.STEPCAFControl_Writer(new oc.XSControl_WorkSession(), false);
  writer.SetColorMode(true);
  writer.SetNameMode(true);
  writer.SetLayerMode(true);
  // The library ignores these until it has made a writer.
  const { Interface_Static: settings } = oc;
  settings.SetCVal("xstep.cascade.unit", "MM");
  settings.SetCVal("write.step.unit", UNITS[unit]);
  settings.SetIVal("write.surfacecurve.mode", borders === "edgesAlone" ? 0 : 1);
  settings.SetIVal("write.precision.mode", 0);
  settings.SetIVal("write.step.assembly", assembly || bodies.some(({ occurrence }) => occurrence) ? 1 : 2);
  settings.SetIVal("write.step.schema", SCHEMAS[schema]);
  if (!writer.Perform(document, FILE, new oc.Message_ProgressRange())) {
    throw new Error("OCCT could not write the STEP file");
  }
  const text = new TextDecoder().decode(oc.FS.readFile(`/${FILE}`));
  oc.FS.unlink(`/${FILE}`);
  return withoutBallSeams(turnTorusBorders(text));
}
