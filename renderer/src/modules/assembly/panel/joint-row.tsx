/*
 * Shows one joint as a row that can be selected, reversed and deleted, with its problems and a
 * slider for each degree of freedom below. Selecting writes to the joint tool store, reversing and
 * deleting go through changeAssembly, and the sliders move only the live pose. When the joint's
 * axis reference is missing, the row offers to start the joint tool for fixing it.
 */
import ArrowLeftRight from "lucide-react/icons/arrow-left-right";
import Trash2 from "lucide-react/icons/trash-2";
import type { MouseEvent, ReactNode } from "react";

import { toggleId } from "#foundation/basics/values/toggle-item.ts";
import type { AssemblyJoint, ResolvedAxis } from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { reversedAxis } from "#foundation/model/assembly/axes/placed-axis.ts";
import { componentRefLabel } from "#foundation/model/assembly/component-ref.ts";
import { jointKindLabel } from "#foundation/model/assembly/default-names.ts";
import { removeJoint, updateJoint } from "#foundation/model/assembly/edits/joints.ts";
import { jointDofs } from "#foundation/model/assembly/kinematics/dofs.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { formatRounded } from "#interface/kit/fields/number-text.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { FindingRow } from "#interface/kit/status/finding-row.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { ASSEMBLY_ICONS } from "../icons.ts";
import { setSelectedJoints, startJointTool } from "../joint-tool-store.ts";
import { changeAssembly } from "../run-assembly-edit.ts";

import { DofRow } from "./dof-row.tsx";
import { ProblemNotes, WarningNote } from "./problem-notes.tsx";

interface JointRowProps {
  readonly joint: AssemblyJoint;
  readonly scene: AssemblyScene;
  /**
   * Ids in the order of selecting. A click with Shift, Ctrl or Meta toggles this joint and keeps
   * the last two, so with ja and jb selected, jc gives jb and jc; a plain click selects this joint
   * alone.
   */
  readonly selection: readonly string[];
}

/**
 * The line under the name: the kind, for a screw also its lead, then the moving part "on" the part
 * that carries it. A left-hand lead of 1.25 reads "1.25 mm LH"; a right-hand one has no mark, and
 * neither has a joint without a hand.
 */
function jointNote({ kind, lead = 0, hand, child, parent }: AssemblyJoint, scene: AssemblyScene): string {
  const thread = kind === "screw" ? ` ${formatRounded(lead, 4)} mm${hand === "left" ? " LH" : ""}` : "";
  const parts = [child, parent].map((part) => componentRefLabel(scene.assembly, part, scene.instanceNames));
  return `${jointKindLabel(kind)}${thread} · ${parts.join(" on ")}`;
}

/**
 * Stores the turned axis as the joint's lastAxis, through an edit of the assembly, so the
 * direction is part of the document and not of the view.
 */
const reverse = (id: string, axis: ResolvedAxis): void =>
  void changeAssembly((assembly) => updateJoint(assembly, id, { lastAxis: reversedAxis(axis) }));

export function JointRow({ joint, scene, selection }: JointRowProps): ReactNode {
  const { id, name, kind, suppressed = false } = joint;
  // Further down, "|| undefined" leaves the data attributes out when false; React would otherwise
  // write them as "false", and a selector for their presence would match.
  const isSelected = selection.includes(id);
  // The axis resolved in the scene comes first. A joint that has lost its reference falls back to
  // the last known axis and can still be reversed; with neither, the button is disabled.
  const axis = scene.axes.axes.get(id) ?? joint.lastAxis;
  // While a project opens, there is nothing yet that an axis could lie on.
  const isOpening = useSelected(
    documentStore,
    ({ evaluation, evaluationPending }) => evaluationPending && evaluation === EMPTY_EVALUATION,
  );
  // Two are what a coupling takes.
  const select = ({ shiftKey, ctrlKey, metaKey }: MouseEvent): void =>
    setSelectedJoints(shiftKey || ctrlKey || metaKey ? toggleId(selection, id).slice(-2) : [id]);
  // Used by both the delete button and the row's onDelete, so the Delete key does the same on a
  // focused row. The id is not taken out of selectedJoints here; existingJoints is there to drop
  // such ids.
  const remove = (): void => void changeAssembly((assembly) => removeJoint(assembly, id));
  return (
    <div data-joint={id} data-selected={isSelected || undefined} data-suppressed={suppressed || undefined}>
      <FindingRow
        icon={ASSEMBLY_ICONS[kind === "screw" ? "assembly.screwJoint" : "assembly.joint"]}
        tone="muted"
        label={name}
        message={jointNote(joint, scene)}
        off={suppressed}
        pressed={isSelected}
        onClick={select}
        onDelete={remove}
      >
        {kind !== "fixed" && (
          <IconButton
            icon={ArrowLeftRight}
            label="Reverse the axis"
            disabled={!axis}
            onClick={() => axis && reverse(id, axis)}
          />
        )}
        <IconButton icon={Trash2} label={`Delete ${name}`} onClick={remove} />
      </FindingRow>
      {scene.axes.missing.includes(id) && !isOpening && (
        <WarningNote>
          <div className={rightStackClasses.line}>
            {" Axis reference missing."}
            <Button size="small" onClick={() => startJointTool({ fixJointId: id })}>
              Fix…
            </Button>
          </div>
        </WarningNote>
      )}
      <ProblemNotes problems={scene.problems.filter(({ ownerId }) => ownerId === id)} />
      {jointDofs(joint).map((dof) => (
        <DofRow key={dof.id} dof={dof} owner={name} />
      ))}
    </div>
  );
}
