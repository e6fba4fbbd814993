/*
 * Connects the parts of an assembly: by a joint on picked faces or edges, by joints found from the
 * shapes, by a screw joint from a Screw On step, or by a coupling of two gears. Where a command
 * depends on the selection, its availability and its run read it through the same helper, so what
 * was offered is what gets done. The joint command only starts its tool and opens the panel; the
 * others change the assembly inside runAssemblyEdit.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { isScrewOn, type ScrewOnFeature } from "#foundation/model/feature-kinds/maker/threads.ts";
import { availableIf } from "#interface/shell-ui/commands/available-if.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { notify } from "#store/notices.ts";
import { selectedBodyIds, selectedOfKind } from "#store/tools/selected-references.ts";

import { coupleGearJoints, ensureComponents, proposalContext, screwJointFromScrewOn } from "../join-parts.ts";
import { existingJoints, jointToolStore, startJointTool } from "../joint-tool-store.ts";
import { setJointsPanelOpen } from "../joints-panel-slice.ts";
import { addSuggestedJoints } from "../proposals/add-suggested-joints.ts";
import { suggestJoints } from "../proposals/suggest-joints.ts";
import { runAssemblyEdit } from "../run-assembly-edit.ts";
import { jointPickOf } from "../tools/joint-picks.ts";

/**
 * Keeps the order of the selection, which matters below: the first pick is the part that moves.
 * Items that give no pick drop out.
 */
const selectedPicks = ({ selection }: DocumentState) => selection.flatMap((item) => jointPickOf(item) ?? []);

export const jointCommand: Command = {
  id: "assembly.joint",
  label: "Joint",
  group: "tools",
  keywords: [
    "joint",
    "mate",
    "hinge",
    "revolute",
    "slider",
    "screw joint",
    "cylindrical",
    "fixed",
    "kinematics",
    "mechanism",
  ],
  when: { states: ["idle", "selection"], selectionKinds: ["face", "edge"] },
  availability(state) {
    const picks = selectedPicks(state);
    // Two picks on one body are no pair, since a joint needs two parts. The command then stays
    // enabled but isn't recommended, as with one pick or three.
    const isPair = picks.length === 2 && picks[0]?.bodyId !== picks[1]?.bodyId;
    const offer = isPair ? { enabled: true, recommended: true, priority: 60 } : ENABLED;
    const tooFew = { enabled: false, reason: "A joint connects two parts: model a second body first." };
    return kernelUnavailable(state) ?? (state.evaluation.bodies.length < 2 ? tooFew : offer);
  },
  run(state) {
    const [moving = null, second] = selectedPicks(state);
    // A second pick on the same body is dropped and the fixed side stays open: picks on bodies A
    // and B fill both sides, picks on A and A only the moving one. With nothing selected, both
    // start as null.
    startJointTool({ moving, fixed: second && second.bodyId !== moving?.bodyId ? second : null });
    setJointsPanelOpen(true);
  },
};

function addJointsThatFit({ evaluation }: DocumentState): void {
  const bodyIds = evaluation.bodies.map(({ id }) => id);
  // The joints are sought among these parts and added to them, and both are committed together at
  // the end. When nothing fits, the function returns before the commit, so the components aren't
  // committed either.
  const parts = ensureComponents(currentAssembly(), bodyIds).assembly;
  const { assembly, created } = addSuggestedJoints(parts, suggestJoints(proposalContext(parts)));
  if (created.length === 0) {
    return notify("No joints found: no coaxial pins and bores (≤ 1 mm gap) or sliding contacts between parts.");
  }
  commitAssembly(assembly);
  setJointsPanelOpen(true);
  notify(`${countText(created.length, "joint")} added (Undo removes them).`);
}

export const suggestJointsCommand: Command = {
  id: "assembly.suggestJoints",
  label: "Suggest Joints",
  group: "tools",
  keywords: ["auto joint", "find joints", "detect hinge", "print in place", "coaxial", "mates"],
  availability: (state) =>
    kernelUnavailable(state) ??
    availableIf(state.evaluation.bodies.length > 1, "Joints connect parts: there is only one body."),
  run: (state) => void runAssemblyEdit(() => addJointsThatFit(state)),
};

/** A selected step, or else the only one that the selected bodies have. */
function selectedScrewOn(state: DocumentState): ScrewOnFeature | undefined {
  const steps = state.features.filter(isScrewOn);
  const stepIds = new Set(selectedOfKind(state, "feature").map(({ featureId }) => featureId));
  const bodyIds = new Set(selectedBodyIds(state.selection));
  // Either side of the thread will do: the body with the chosen face or the target body.
  const ofBodies = steps.filter(
    ({ suppressed, face, target }) => !suppressed && (bodyIds.has(face.bodyId) || bodyIds.has(target.bodyId)),
  );
  // A selected step wins over the bodies. If the bodies share two Screw On steps, neither is
  // taken, as the choice would be arbitrary; the user has to select the step itself.
  return steps.find(({ id }) => stepIds.has(id)) ?? (ofBodies.length === 1 ? ofBodies[0] : undefined);
}

export const screwJointCommand: Command = {
  id: "assembly.screwJoint",
  label: "Add Screw Joint",
  group: "tools",
  keywords: ["screw joint", "nut turns", "thread joint", "helical", "lead"],
  when: { states: ["selection"], selectionKinds: ["feature", "body", "face"] },
  availability(state) {
    const step = selectedScrewOn(state);
    if (!step) return { enabled: false, reason: "Select a Screw On step (or its nut or bolt)." };
    // The joint remembers its step by screwOnId, which limits each step to one screw joint here.
    return state.assemblyDocument.assembly.joints.some(({ screwOnId }) => screwOnId === step.id)
      ? { enabled: false, reason: "This Screw On already has a screw joint." }
      : { enabled: true, recommended: true, priority: 50 };
  },
  run(state) {
    const step = selectedScrewOn(state);
    if (!step) return;
    runAssemblyEdit(() => {
      const { joint, reason } = screwJointFromScrewOn(step.id);
      setJointsPanelOpen(true);
      notify(`${joint.name}: ${reason}`);
    });
  },
};

/** Two joints of the panel, or those that the two selected parts turn on; the driver first. */
function selectedGearJoints(state: DocumentState): readonly [string, string] | null {
  const { assembly } = state.assemblyDocument;
  // Looks for the revolute joint that has the part as its child, so a gear that is only the parent
  // of a joint isn't found. With several, the first in the assembly counts.
  const jointOfPart = (part: string | undefined): string | undefined =>
    assembly.joints.find(
      ({ kind, suppressed, child }) => kind === "revolute" && !suppressed && componentRefKey(child) === part,
    )?.id;
  const inPanel = existingJoints(jointToolStore.getState().selectedJoints, assembly);
  // Bodies that belong to no part drop out here.
  const parts = selectedBodyIds(state.selection).flatMap(
    (id) => currentAssemblyScene(state).membership.ownerOf.get(id) ?? [],
  );
  // The panel counts only with exactly two joints; otherwise the selected bodies decide. The set
  // merges bodies of one part: two bodies of gear A and one of gear B make two parts, hence two
  // joints.
  const joints = inPanel.length === 2 ? inPanel : [...new Set(parts)].map(jointOfPart);
  const [driver, driven] = joints;
  // Three parts give null, and so do two of which one has no revolute joint. The order is kept
  // because the first joint is the driver.
  return joints.length === 2 && driver !== undefined && driven !== undefined ? [driver, driven] : null;
}

export const coupleGearsCommand: Command = {
  id: "assembly.coupleGears",
  label: "Couple Gears",
  group: "tools",
  keywords: ["gear ratio", "couple", "gear train", "mesh", "transmission", "coupling"],
  when: { states: ["selection"], selectionKinds: ["body", "face"] },
  availability: (state) =>
    selectedGearJoints(state)
      ? { enabled: true, recommended: true, priority: 40 }
      : {
          enabled: false,
          reason: "Select two gears that turn on revolute joints (or two joints in the Joints panel).",
        },
  run(state) {
    const joints = selectedGearJoints(state);
    if (joints) runAssemblyEdit(() => notify(`Gears coupled: ${coupleGearJoints(...joints).reason}.`));
  },
};
