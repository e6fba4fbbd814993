/*
 * Shows one coupling with the joints that it gears together, a delete button and a slider for the
 * coupling's own degree of freedom. The gears are only listed here; moving the slider goes through
 * DofRow to the live pose, while deleting is an edit of the assembly.
 */
import Trash2 from "lucide-react/icons/trash-2";
import type { ReactNode } from "react";

import type { Assembly, AssemblyCoupling } from "#foundation/model/assembly/assembly-document.ts";
import { removeCoupling } from "#foundation/model/assembly/edits/couplings.ts";
import { couplingDof } from "#foundation/model/assembly/kinematics/dofs.ts";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { formatRounded } from "#interface/kit/fields/number-text.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";

import { changeAssembly } from "../run-assembly-edit.ts";

import { DofRow } from "./dof-row.tsx";

interface CouplingRowProps {
  readonly coupling: AssemblyCoupling;
  readonly joints: Assembly["joints"];
}

export function CouplingRow({ coupling, joints }: CouplingRowProps): ReactNode {
  const { id, name } = coupling;
  const gears = Object.entries(coupling.gears).map(([dof, ratio]) => {
    // A key is either a joint's id or that id, a dot and more. The dot keeps "j1" from matching
    // "j10.x". A key without a joint is shown as it is.
    const owner = joints.find((joint) => dof === joint.id || dof.startsWith(`${joint.id}.`));
    return `${owner?.name ?? dof} ×${formatRounded(ratio)}`;
  });
  return (
    <div data-coupling={id}>
      <div className={rightStackClasses.row}>
        <span className={rightStackClasses.rowLines}>
          {name}
          <small>{gears.join(", ")}</small>
        </span>
        <IconButton
          icon={Trash2}
          label={`Delete ${name}`}
          onClick={() => changeAssembly((assembly) => removeCoupling(assembly, id))}
        />
      </div>
      <DofRow dof={couplingDof(coupling)} owner={name} />
    </div>
  );
}
