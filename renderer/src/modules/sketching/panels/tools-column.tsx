/*
 * Draws the column of sketch tools while a session is open: Finish on top, then the tools grouped
 * by their place, and the construction toggle at the end. Tool, construction and preferences come
 * through selecting hooks, so a change in one of them draws the column again, while clicks go
 * straight to the actions of the session store. Whether the user has asked for the further shapes
 * is the one thing kept in the component itself.
 */
import "./sketch-panels.css";
import Check from "lucide-react/icons/check";
import ChevronUp from "lucide-react/icons/chevron-up";
import MousePointer from "lucide-react/icons/mouse-pointer-2";
import Shapes from "lucide-react/icons/shapes";
import { createElement, useState, type ReactNode } from "react";

import { ChromeButton, ChromeGroup, ChromeSeparator } from "#interface/kit/buttons/chrome-button.tsx";
import { commandIcon } from "#interface/ui-modules/built-in-icons.ts";
import { effectiveShortcut } from "#store/commands/shortcuts.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { sketchSessionStore } from "../session/store.ts";
import { sketchPreferencesStore } from "../sketch-preferences-store.ts";
import { SKETCH_TOOL_NAMES, sketchToolKind } from "../tools/sketch-tools.ts";

import { sketchToolSummary } from "./preference-rows.ts";
import { useHasPen, useSession } from "./use-session.ts";

const CONSTRUCTION = "sketch.construction";

/**
 * A tool without a command has no id to look an icon up by and gets the mouse pointer.
 */
const iconOf = (id: string | undefined): ReactNode =>
  createElement(id ? commandIcon({ id, group: "sketch" }) : MousePointer, { size: 18 });

export function SketchToolsColumn({ labels }: { readonly labels: boolean }): ReactNode {
  const tool = useSession((session) => session.tool);
  const construction = useSession((session) => session.construction);
  const preferences = useSelected(sketchPreferencesStore, (state) => state);
  const shortcuts = useSelected(preferencesStore, (state) => state.shortcuts);
  const hasPen = useHasPen();
  const [wantsMore, setWantsMore] = useState(false);
  // Has to stay below the hooks: React needs the same hooks in the same order on every render,
  // with or without a session.
  if (!tool) return null;

  // Taken with getState and not through a hook, as the actions are only called from clicks and
  // nothing drawn depends on them.
  const { finish, setTool, toggleConstructionOfSelection } = sketchSessionStore.getState();
  const layout = labels ? "row" : "icon";
  // The further shapes stay open while the active tool is one of them, or its pressed button would
  // be out of sight. "Fewer shapes" then only sets wantsMore to false, which takes effect once a
  // tool from another place is chosen.
  const isExpanded = wantsMore || sketchToolKind(tool.kind).place === "more";
  // With label "Line" and shortcut "L" the tip reads "Line (L)"; without a command or a shortcut
  // it is the bare label.
  const tip = (label: string, id: string | undefined): string => {
    const shortcut = id && effectiveShortcut({ id }, shortcuts);
    return shortcut ? `${label} (${shortcut})` : label;
  };
  // The tools of one place, in the order of SKETCH_TOOL_NAMES. For the others the map yields
  // false, which React draws as nothing, so a place that no tool has gives an empty group and no
  // error.
  const toolsAt = (wanted: string): ReactNode =>
    SKETCH_TOOL_NAMES.map((name) => {
      const { label, command, place } = sketchToolKind(name);
      return (
        place === wanted && (
          <ChromeButton
            key={name}
            icon={iconOf(command?.id)}
            label={label}
            detail={sketchToolSummary(name, tool, preferences, hasPen)}
            tip={tip(label, command?.id)}
            layout={layout}
            pressed={name === tool.kind}
            onClick={() => setTool(name)}
          />
        )
      );
    });

  return (
    <ChromeGroup vertical data-chrome="sketch-tools">
      <ChromeButton
        icon={<Check size={18} />}
        label="Finish"
        aria-label="Finish sketch"
        tip="Finish sketch (Esc twice)"
        tone="primary"
        layout={layout}
        onClick={() => void finish()}
      />
      <ChromeSeparator />
      <div className="kor-tools-list" role="toolbar" aria-orientation="vertical" aria-label="Sketch tools">
        {toolsAt("shapes")}
        <ChromeButton
          icon={isExpanded ? <ChevronUp size={18} /> : <Shapes size={18} />}
          label={isExpanded ? "Fewer shapes" : "More shapes"}
          detail={isExpanded ? undefined : "Slot, Ellipse, Text …"}
          layout={layout}
          aria-expanded={isExpanded}
          onClick={() => setWantsMore(!isExpanded)}
        />
        {isExpanded && toolsAt("more")}
        <ChromeSeparator />
        {toolsAt("changes")}
        <ChromeButton
          icon={iconOf(CONSTRUCTION)}
          label="Construction"
          tip={tip(construction ? "Construction on" : "Construction", CONSTRUCTION)}
          layout={layout}
          pressed={construction}
          onClick={() => void toggleConstructionOfSelection()}
        />
      </div>
    </ChromeGroup>
  );
}
