/*
 * Draws the docked panel with the joints, couplings, components and poses of the current assembly,
 * and the buttons that act on them. It keeps no state of its own: the assembly and its problems
 * come from the scene hook, whether anything is posed comes from the pose store, and the selected
 * joints come from the joint tool's store. Buttons in the bar go by command id through
 * runPanelCommand, so a command's own availability check still applies after the click.
 */
import X from "lucide-react/icons/x";
import { useEffect, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { useFirstClicks } from "#interface/kit/buttons/first-click.ts";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { setPanelCollapsed } from "#interface/kit/panels/panel-fold.tsx";
import { isPosed, poseStore } from "#store/assembly/live-pose.ts";
import { useAssemblyScene } from "#store/assembly/use-assembly-scene.ts";
import { useSelected } from "#store/use-selected.ts";

import { ASSEMBLY_ICONS } from "../icons.ts";
import { existingJoints, jointToolStore } from "../joint-tool-store.ts";
import { setJointsPanelOpen } from "../joints-panel-slice.ts";

import { ComponentRow } from "./component-row.tsx";
import { CouplingRow } from "./coupling-row.tsx";
import { JointRow } from "./joint-row.tsx";
import { PosesSection } from "./poses-section.tsx";
import { ProblemNotes } from "./problem-notes.tsx";
import { runPanelCommand } from "./run-panel-command.ts";

interface ActionProps {
  /**
   * Limited to the keys of the icon table, so a button for a command without an icon doesn't
   * compile.
   */
  readonly command: keyof typeof ASSEMBLY_ICONS;
  readonly disabled?: boolean;
  readonly tip?: string;
  readonly children: string;
}

/**
 * What is left after command and tip, that is disabled and the label as children, is spread onto
 * the button last.
 */
function Action({ command, tip, ...button }: ActionProps): ReactNode {
  const Glyph = ASSEMBLY_ICONS[command];
  return (
    <Tooltip content={tip} describeDisabled contents>
      <Button size="small" icon={<Glyph size={13} />} onClick={() => runPanelCommand(command)} {...button} />
    </Tooltip>
  );
}

/**
 * Without rows this yields false, which React draws as nothing, so an empty list loses its heading
 * too.
 */
const Section = ({ title, rows }: { readonly title: string; readonly rows: readonly ReactNode[] }): ReactNode =>
  rows.length > 0 && (
    <>
      <h3 className={rightStackClasses.section}>{title}</h3>
      {rows}
    </>
  );

/** Where an assembly is seen and driven. */
export function JointsPanel(): ReactNode {
  const scene = useAssemblyScene();
  const posed = useSelected(poseStore, isPosed);
  const selectedJoints = useSelected(jointToolStore, (state) => state.selectedJoints);
  // Runs once per mount: a panel that was folded when it closed is unfolded when it opens again.
  useEffect(() => setPanelCollapsed("joints", false), []);
  const firstClicks = useFirstClicks();

  const { components, joints, couplings, poses } = scene.assembly;
  // Matched against the current assembly, as the store's selection is kept apart from it. Couple
  // needs exactly two entries here; with one or three it is disabled.
  const selection = existingJoints(selectedJoints, scene.assembly);
  const close = (
    <IconButton icon={X} label="Close Joints" tip="Close" data-lock-free="" onClick={() => setJointsPanelOpen(false)} />
  );
  // The empty text needs both lists to be empty, so components without joints show just their own
  // section. Problems owned by a listed joint are filtered out of the notes at the end; the joint
  // rows get the whole scene instead. Poses appear once there is a joint.
  return (
    <DockPanel panelId="joints" title="Joints" actions={close} data-roomy="" onClickCapture={firstClicks}>
      <div className={rightStackClasses.bar} data-tight="">
        <Action command="assembly.joint">Joint</Action>
        <Action command="assembly.suggestJoints">Suggest</Action>
        <Action
          command="assembly.coupleGears"
          disabled={selection.length !== 2}
          tip="Couple two joints: click the first, Shift-click the second"
        >
          Couple
        </Action>
        <Action command="assembly.resetPose" disabled={!posed}>
          Rest
        </Action>
      </div>
      <div className={rightStackClasses.body}>
        {components.length + joints.length === 0 && <p className={rightStackClasses.empty}>No joints yet</p>}
        <Section
          title="Joints"
          rows={joints.map((joint) => (
            <JointRow key={joint.id} joint={joint} scene={scene} selection={selection} />
          ))}
        />
        <Section
          title="Couplings"
          rows={couplings.map((coupling) => (
            <CouplingRow key={coupling.id} coupling={coupling} joints={joints} />
          ))}
        />
        <Section
          title="Components"
          rows={components.map((component) => (
            <ComponentRow key={component.id} component={component} scene={scene} />
          ))}
        />
        <ProblemNotes problems={scene.problems.filter(({ ownerId }) => !joints.some(({ id }) => id === ownerId))} />
        {joints.length > 0 && <PosesSection poses={poses} posed={posed} />}
      </div>
    </DockPanel>
  );
}
