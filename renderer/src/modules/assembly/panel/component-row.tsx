/*
 * Shows one component of the assembly as a row: its name, a small line of facts and two toggle
 * buttons for print-in-place and grounding. The row keeps no state of its own; the buttons pass
 * the component to the toggle functions, and the change is seen when new props arrive.
 */
import type { ReactNode } from "react";

import { countText } from "#foundation/basics/text/count-text.ts";
import type { AssemblyComponent } from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { partBodyIds } from "#foundation/model/assembly/part-boxes.ts";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";

import { ASSEMBLY_ICONS } from "../icons.ts";
import { toggleGrounded, togglePrintInPlace } from "../toggle-component.ts";

interface ComponentRowProps {
  readonly component: AssemblyComponent;
  readonly scene: AssemblyScene;
}

export function ComponentRow({ component, scene }: ComponentRowProps): ReactNode {
  const { id, name, grounded = false } = component;
  // A component without a print setting counts as printed separately, so its button is not
  // pressed.
  const inPlace = component.print === "inPlace";
  // Facts that don't apply are false and are filtered out before joining, so a grounded component
  // that is printed separately shows two facts with one dot between them.
  const bodies = countText(partBodyIds(scene, { kind: "component", componentId: id }).length, "body", "bodies");
  return (
    <div className={rightStackClasses.row} data-component={id}>
      <span className={rightStackClasses.rowLines}>
        {name}
        <small>{[bodies, grounded && "grounded", inPlace && "print-in-place"].filter(Boolean).join(" · ")}</small>
      </span>
      <IconButton
        icon={ASSEMBLY_ICONS["assembly.printInPlace"]}
        label={inPlace ? `Print ${name} separately` : `Print ${name} in place (with the other parts)`}
        pressed={inPlace}
        onClick={() => togglePrintInPlace(component)}
      />
      <IconButton
        icon={ASSEMBLY_ICONS["assembly.ground"]}
        label={`${grounded ? "Unground" : "Ground"} ${name}`}
        pressed={grounded}
        onClick={() => toggleGrounded(component)}
      />
    </div>
  );
}
