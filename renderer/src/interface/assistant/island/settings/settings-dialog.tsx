/*
 * Frames the assistant settings as a modal dialog with two tabs. The chosen tab comes in as a prop
 * and changes through `assistantActions.openSettings`, so other places can open the dialog at
 * either tab. It keeps no open state of its own: being rendered means being open, and both ways of
 * closing call the same action.
 */
import { useId, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { Tabs } from "#interface/kit/choices/tabs.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";

import { assistantActions } from "../../runtime/assistant-actions.ts";
import type { AssistantSettingsTab } from "../../runtime/assistant-state.ts";

import { GeneralTab } from "./general-tab.tsx";
import { SkillsTab } from "./skills-tab.tsx";

import "./settings-dialog.css";

/**
 * The order here is the order on screen. A further tab also needs its own branch in the panel
 * below, where whatever is not `skills` shows the General tab under the General label.
 */
const TABS: readonly { readonly value: AssistantSettingsTab; readonly label: string }[] = [
  { value: "general", label: "General" },
  { value: "skills", label: "Skills" },
];

export function SettingsDialog({ tab }: { readonly tab: AssistantSettingsTab }): ReactNode {
  const panelId = useId();
  return (
    <ModalDialog
      open
      wide
      className="kor-chat-settings"
      title="Assistant settings"
      onClose={() => assistantActions.closeSettings()}
      actions={
        <Button variant="primary" onClick={() => assistantActions.closeSettings()}>
          Done
        </Button>
      }
    >
      <Tabs
        aria-label="Assistant settings"
        value={tab}
        options={TABS}
        onChange={(next) => assistantActions.openSettings(next)}
      />
      <div id={panelId} role="tabpanel" aria-label={tab === "skills" ? "Skills" : "General"}>
        {tab === "skills" ? <SkillsTab /> : <GeneralTab />}
      </div>
    </ModalDialog>
  );
}
