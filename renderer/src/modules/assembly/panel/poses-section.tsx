/*
 * Lists the saved poses and offers a form that saves the current one under a name. Showing a pose
 * writes its values to the live pose and leaves the document alone, while saving and deleting go
 * through changeAssembly. The typed name is the one piece of local state; the joint values are
 * read from the live pose when the form is submitted.
 */
import Trash2 from "lucide-react/icons/trash-2";
import { useRef, useState, type ReactNode, type SubmitEvent } from "react";

import type { AssemblyPose } from "#foundation/model/assembly/assembly-document.ts";
import { removePose, savePose } from "#foundation/model/assembly/edits/poses.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { applyPoseValues, getPose } from "#store/assembly/live-pose.ts";

import { changeAssembly } from "../run-assembly-edit.ts";

import { runPanelCommand } from "./run-panel-command.ts";

interface PosesSectionProps {
  readonly poses: readonly AssemblyPose[];
  /**
   * Whether the model is away from rest. Save pose and Apply Pose are disabled without it, Export
   * BOM is not.
   */
  readonly posed: boolean;
}

/**
 * The row button hands the stored values to the live pose; the delete button beside it edits the
 * assembly by the pose's id, so equal names do no harm.
 */
const PoseRow = ({ pose: { id, name, values } }: { readonly pose: AssemblyPose }): ReactNode => (
  <div className={rightStackClasses.line} data-pose={id}>
    <button type="button" className={rightStackClasses.row} onClick={() => applyPoseValues(values, "pose")}>
      <span className={rightStackClasses.rowName}>{name}</span>{" "}
      <span className={rightStackClasses.rowDetail}>Show</span>
    </button>
    <IconButton
      icon={Trash2}
      label={`Delete pose ${name}`}
      onClick={() => changeAssembly((assembly) => removePose(assembly, id))}
    />
  </div>
);

export function PosesSection({ poses, posed }: PosesSectionProps): ReactNode {
  const [name, setName] = useState("");
  const field = useRef<HTMLInputElement>(null);
  const save = (event: SubmitEvent): void => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // When the change doesn't go through, the typed name and the focus stay, so the user can
    // correct it and try again. savePose returns an object around the assembly, unlike removePose,
    // hence the property access.
    if (!changeAssembly((assembly) => savePose(assembly, name, getPose().values).assembly)) return;
    setName("");
    // In the field, Ctrl+Z would take back what was typed, not the pose.
    field.current?.blur();
  };
  return (
    <>
      <h3 className={rightStackClasses.section}>Poses</h3>
      {poses.map((pose) => (
        <PoseRow key={pose.id} pose={pose} />
      ))}
      <div className={rightStackClasses.stack}>
        <form className={rightStackClasses.line} onSubmit={save}>
          <TextField
            ref={field}
            aria-label="Pose name"
            placeholder="Pose name"
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
          <Button type="submit" disabled={!posed}>
            Save pose
          </Button>
        </form>
        <div className={rightStackClasses.pairs}>
          <Button disabled={!posed} onClick={() => runPanelCommand("assembly.applyPose")}>
            Apply Pose
          </Button>
          <Button data-lock-free="" onClick={() => runPanelCommand("assembly.exportBom")}>
            Export BOM…
          </Button>
        </div>
      </div>
    </>
  );
}
