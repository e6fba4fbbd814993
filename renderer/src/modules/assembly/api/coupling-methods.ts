/*
 * Creates, edits and deletes the couplings that tie DOFs together by ratios. A new coupling comes
 * either from a map of ratios or from two gear joints, and the latter is handed over whole to
 * `coupleGearJoints`. The other paths derive a new assembly from the current one and commit it
 * before answering.
 */
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import {
  addCoupling,
  removeCoupling,
  updateCoupling,
  type NewCoupling,
} from "#foundation/model/assembly/edits/couplings.ts";
import { findCoupling } from "#foundation/model/assembly/find-element.ts";
import type { ApiHandler, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";

import { coupleGearJoints } from "../join-parts.ts";

import { assemblyEdit } from "./assembly-edit.ts";
import { readName, readNumbers, readRange } from "./read-params.ts";

/**
 * Fields that are missing or of the wrong shape are left out instead of being set to undefined, so
 * an edit carries just what the client gave.
 */
function readCoupling(params: ApiParams): Partial<NewCoupling> {
  const [gears, limits] = [readNumbers(params.gears), readRange(params.limits)];
  return { ...readName(params), ...(gears && { gears }), ...(limits && { limits }) };
}

export const COUPLING_HANDLERS = {
  "coupling.create": assemblyEdit(async (params, context) => {
    await context.committedEvaluation();
    const { gearJoints } = params;
    const { gears, ...fields } = readCoupling(params);
    // `gearJoints` is looked at first, so `gears` is not needed, nor used, when both are given.
    if (Array.isArray(gearJoints)) return coupleGearJoints(String(gearJoints[0]), String(gearJoints[1]), fields.name);
    if (!gears) refuseEdit("Give gears {dof: ratio} or gearJoints [a, b]");
    const { assembly, coupling } = addCoupling(currentAssembly(), { gears, ...fields });
    commitAssembly(assembly);
    return { coupling };
  }),
  "coupling.edit": assemblyEdit((params) => {
    // Resolved to an id first, so that the coupling is still found below after a rename.
    const { id } = findCoupling(currentAssembly(), String(params.couplingId));
    commitAssembly(updateCoupling(currentAssembly(), id, readCoupling(params)));
    return { coupling: findCoupling(currentAssembly(), id) };
  }),
  "coupling.delete": assemblyEdit(({ couplingId }) => {
    const { id } = findCoupling(currentAssembly(), String(couplingId));
    commitAssembly(removeCoupling(currentAssembly(), id));
    return { deleted: id };
  }),
} satisfies Record<string, ApiHandler>;
