import { quotedNames } from "#foundation/basics/text/quoted-names.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { contains, hasFaces, require3dShape } from "#kernel/library/shapes.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { healShape } from "#kernel/operations/shape-operations.ts";

import { isSamePart, motionBetween, type ImportedPart } from "./imported-part.ts";

export interface RepairReport {
  /** Names of parts. */
  readonly repaired: readonly string[];
  readonly invalid: readonly string[];
  /** Nothing could be tried. */
  readonly unavailable: boolean;
}

/**
 * Of the library, for one part, and for all that can't be healed: then the others stay as they are, too. That many take
 * 20 s on an idle machine, each time the project is opened.
 */
const MOST_CALLS = 200e6;

/** Unlike the context's test of solids, this lets a sound surface body pass, and a solid that touches itself. */
export function isValidSolid(context: KernelContext, shape: TopoDS_Shape): boolean {
  const { oc } = context;
  try {
    if (!contains(oc, shape, "TopAbs_SOLID")) return isValidShape(oc, shape);
    return context.isSolidValid(shape) || (isValidShape(oc, shape) && context.volumeOf(shape) > 0);
  } catch (error) {
    if (context.isFailure(error)) throw error;
    return false;
  }
}

/** Heals what is invalid and can be healed; valid parts are never touched. */
export async function repairImportedParts(
  context: KernelContext,
  asRead: readonly ImportedPart[],
): Promise<{ readonly parts: readonly ImportedPart[]; readonly report: RepairReport }> {
  const unavailable = !context.fullLibrary.isAvailable;
  const parts = [...asRead];
  const repaired: string[] = [];
  const invalid: string[] = [];
  const sound: TopoDS_Shape[] = [];
  const healed: { readonly asRead: TopoDS_Shape; readonly shape: TopoDS_Shape }[] = [];
  const beyondRepair: TopoDS_Shape[] = [];
  let lostCalls = 0;
  for (const [index, part] of asRead.entries()) {
    if (sound.some((other) => isSamePart(other, part.shape))) continue;
    const twin = healed.find(({ asRead: other }) => isSamePart(other, part.shape));
    const motion = twin && motionBetween(twin.asRead, part.shape);
    if (motion) {
      parts[index] = { ...part, shape: twin.shape.Moved(motion.location, false) };
      repaired.push(part.name);
      continue;
    }
    if (isValidSolid(context, part.shape)) {
      sound.push(part.shape);
      continue;
    }
    const isHopeless = lostCalls >= MOST_CALLS || beyondRepair.some((other) => isSamePart(other, part.shape));
    const hopeless = { shape: null, calls: 0 };
    // oxlint-disable-next-line no-await-in-loop -- the library heals one after the other
    const { shape, calls } = unavailable || isHopeless ? hopeless : await healedIfValid(context, part.shape);
    if (shape) {
      parts[index] = { ...part, shape };
      healed.push({ asRead: part.shape, shape });
    } else {
      beyondRepair.push(part.shape);
      lostCalls += calls;
    }
    (shape ? repaired : invalid).push(part.name);
  }
  return { parts, report: { repaired, invalid, unavailable } };
}

async function healedIfValid(
  context: KernelContext,
  asRead: TopoDS_Shape,
): Promise<{ readonly shape: TopoDS_Shape | null; readonly calls: number }> {
  const { oc, isFailure } = context;
  const { shape: healed, calls } = await healShape(context, asRead, MOST_CALLS).catch((error: unknown) => {
    if (isFailure(error)) throw error;
    // Nobody knows how many it made before it crashed.
    return { shape: null, calls: MOST_CALLS / 4 };
  });
  if (!healed || healed.ShapeType() === "TopAbs_FACE" || !hasFaces(oc, healed)) return { shape: null, calls };
  const candidate = require3dShape(oc, healed, "The repair");
  // The library "heals" a solid that won't close by calling it a surface body.
  const isSameKind = contains(oc, candidate, "TopAbs_SOLID") || !contains(oc, asRead, "TopAbs_SOLID");
  return { shape: isSameKind && isValidSolid(context, candidate) ? candidate : null, calls };
}

export function repairReportLines({ repaired, invalid, unavailable }: RepairReport): readonly string[] {
  const lines: string[] = [];
  if (repaired.length > 0) {
    const [parts, were] = repaired.length === 1 ? ["part", "it was"] : ["parts", "they were"];
    const names = quotedNames(repaired);
    lines.push(
      `Repaired ${repaired.length} imported ${parts} with ShapeFix (${names}): ${were} not a valid B-rep as read`,
    );
  }
  if (invalid.length > 0) {
    const [partsAre, they, them] = invalid.length === 1 ? ["part is", "it", "it"] : ["parts are", "they", "them"];
    const names = quotedNames(invalid);
    const state = unavailable
      ? `not a valid B-rep (${names}); this CAD kernel build has no ShapeFix to repair ${them}`
      : `still not a valid B-rep after ShapeFix (${names}); ${they} may not boolean, export or print correctly`;
    lines.push(`${invalid.length} imported ${partsAre} ${state}`);
  }
  return lines;
}
