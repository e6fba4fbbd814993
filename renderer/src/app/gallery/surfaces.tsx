/*
 * Shows tool cards and a dock panel filled with sample data, in place of a model. The option rows
 * of a card are plain objects that carry their value and their handler, so the local state here
 * plays the part of a tool. The panel does the same for a list of bodies and two value fields.
 * Edits last as long as the component is mounted.
 */
import Box from "lucide-react/icons/box";
import Eye from "lucide-react/icons/eye";
import FolderPlus from "lucide-react/icons/folder-plus";
import { useState, type ReactNode } from "react";

import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { ExpressionField } from "#interface/kit/fields/expression-field.tsx";
import { RenameField } from "#interface/kit/fields/rename-field.tsx";
import { UnitValueField } from "#interface/kit/fields/unit-value-field.tsx";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { historyCardClasses, rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { ToolCard } from "#interface/tool-card/tool-card.tsx";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";

/**
 * For handlers that a control requires but that have no effect in the gallery.
 */
const nothing = (): void => undefined;
const OPERATIONS = ["New body", "Union", "Subtract", "Intersect"].map((label) => ({ value: label, label }));

export function Cards(): ReactNode {
  // Shared by the choice and the text row: typing "Subtract" selects that operation, while a text
  // that is not in the list matches none of them.
  const [operation, setOperation] = useState("Union");
  // Both cards show this distance, so committing 8 in one changes the other as well.
  const [size, setSize] = useState(5);
  const [isBoth, setIsBoth] = useState(true);
  // One row for each kind of option, plus variants such as a filled and a missing reference. The
  // order matters: the second card takes its only row with slice(1, 2), so Distance must stay at
  // index 1.
  const options: ToolOption[] = [
    {
      kind: "choice",
      id: "operation",
      label: "Operation",
      value: operation,
      options: OPERATIONS,
      onChange: setOperation,
    },
    { kind: "number", id: "size", label: "Distance", value: size, unit: "mm", presets: [3, 5, 8], onCommit: setSize },
    {
      kind: "refs",
      id: "faces",
      label: "Faces",
      picks: [{ label: "Face 1", onRemove: nothing }],
      current: false,
      missing: false,
      placeholder: "pick",
    },
    { kind: "refs", id: "axis", label: "Axis", picks: [], current: true, missing: true, placeholder: "pick" },
    { kind: "steps", id: "steps", label: "Step", steps: ["Faces", "Axis"], current: 1, onGo: nothing },
    { kind: "action", id: "flip", label: "", text: "Flip", icon: "flip", onRun: nothing },
    { kind: "action", id: "next", label: "", text: "Next", icon: "next", primary: true, onRun: nothing },
    { kind: "note", id: "note", label: "", text: "The result has two bodies." },
    {
      kind: "toggle",
      id: "both",
      label: "Both sides",
      advanced: true,
      value: isBoth,
      defaultValue: false,
      onChange: setIsBoth,
    },
    { kind: "text", id: "text", label: "Text", advanced: true, value: operation, onChange: setOperation },
  ];
  return (
    <>
      <ToolCard
        cardId="gallery"
        title="Extrude"
        shortcut="E"
        busy
        hint="Drag the arrow or type a distance."
        hintAside="Click empty space to finish"
        options={options}
        onClose={nothing}
      />
      <ToolCard
        cardId="gallery-flow"
        layout="flow"
        title="Offset"
        hint="Click a curve."
        hintTone="warning"
        options={options.slice(1, 2)}
      />
    </>
  );
}

const PARAMETERS = [
  { name: "wall", value: 2.4, unit: "mm" },
  { name: "width", value: 80, unit: "mm" },
] as const;
/**
 * The same parameters again, looked up by name, since the expression field wants both the list and
 * the values.
 */
const PARAMETER_VALUES = new Map(PARAMETERS.map(({ name, value }) => [name, value]));

export function Panels(): ReactNode {
  // Rows are keyed by their text, so a rename gives the first row a new key and React builds it
  // afresh.
  const [name, setName] = useState("Bracket");
  // One flag for the list. A double click on a row sets it, but just the first row, whose name is
  // state, turns into a field.
  const [isRenaming, setIsRenaming] = useState(false);
  const [angle, setAngle] = useState(45);
  // The start values agree: width is 80, so "width / 2" gives 40. Committing a plain number drops
  // the expression, because the new object has no such field; committing an expression keeps the
  // previous number beside it.
  const [depth, setDepth] = useState<{ value: number; expression?: string }>({ value: 40, expression: "width / 2" });
  // The second row shows the selected look and the third the dimmed one. An undefined
  // data-selected leaves the attribute out, whereas data-dimmed is written as "false" on the other
  // rows, so a style has to compare its value.
  return (
    <DockPanel panelId="gallery" title="Items" actions={<IconButton icon={FolderPlus} label="New folder" />}>
      <div className={rightStackClasses.body}>
        {[name, "Lid", "Hidden pin"].map((item, index) => (
          <div
            key={item}
            className={rightStackClasses.row}
            data-selected={index === 1 || undefined}
            data-dimmed={index === 2}
            onDoubleClick={() => setIsRenaming(true)}
          >
            <Box size={15} />
            {isRenaming && index === 0 ? (
              <RenameField name={name} ariaLabel="Body name" onRename={setName} onClose={() => setIsRenaming(false)} />
            ) : (
              <span className={rightStackClasses.rowName}>{item}</span>
            )}
            <IconButton className={rightStackClasses.rowAction} icon={Eye} label={`Hide ${item}`} />
          </div>
        ))}
        <div className={historyCardClasses.params}>
          <ExpressionField
            label="Depth"
            unit="mm"
            {...depth}
            parameters={PARAMETERS}
            paramValues={PARAMETER_VALUES}
            sketchDimensions={[]}
            nameProblem={() => undefined}
            onCommitValue={(value) => setDepth({ value })}
            onCommitExpression={(expression) => setDepth({ ...depth, expression })}
          />
          <UnitValueField label="Angle" unit="°" value={angle} onCommit={setAngle} />
        </div>
      </div>
    </DockPanel>
  );
}
