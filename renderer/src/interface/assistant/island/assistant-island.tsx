/*
 * Draws the assistant's column from the assistant's store, or nothing while it is closed. The
 * header stands above a body that has three forms: the chat when the assistant is available, else
 * the pairing screen if the host has a bridge, else a notice with the reason. The settings lie
 * over these as a dialog whenever a tab is set.
 */
import { useState, type ReactNode } from "react";

import { getHost } from "#interface/host/get-host.ts";
import { classNames } from "#interface/kit/class-names.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { useSelected } from "#store/use-selected.ts";

import { assistantStore } from "../runtime/assistant-store.ts";

import { ChatArea } from "./chat-area.tsx";
import { createUnsentPrompt } from "./composer/unsent-prompt.ts";
import { IslandHeader } from "./header/island-header.tsx";
import { PairingScreen } from "./pairing/pairing-screen.tsx";
import { SettingsDialog } from "./settings/settings-dialog.tsx";

import "./assistant-island.css";

/** The column in which people and their agent work on the model together. */
export function AssistantIsland(): ReactNode {
  const isOpen = useSelected(assistantStore, ({ open }) => open);
  const isBusy = useSelected(assistantStore, ({ busy }) => busy);
  const settings = useSelected(assistantStore, (state) => state.settings);
  // Stands after the hooks, since React needs the same hooks in the same order at each render.
  if (!isOpen) return null;
  return (
    <section
      className={classNames(rightStackClasses.root, "kor-chat")}
      aria-label="Assistant"
      data-chrome="assistant-column"
      data-busy={isBusy || undefined}
    >
      <IslandHeader />
      <IslandBody />
      {settings !== null && <SettingsDialog tab={settings} />}
    </section>
  );
}

function IslandBody(): ReactNode {
  // Held here and not in the chat area, which is unmounted while the assistant is unavailable. The
  // function itself is passed, so React calls it on the first render and keeps the result.
  const [unsent] = useState(createUnsentPrompt);
  const isAvailable = useSelected(assistantStore, ({ available }) => available);
  const reason = useSelected(assistantStore, ({ unavailableReason }) => unavailableReason);
  if (isAvailable) return <ChatArea unsent={unsent} />;
  const bridge = getHost().assistantBridge;
  if (bridge) return <PairingScreen bridge={bridge} reason={reason} />;
  return (
    <div className="kor-chat-empty" role="status">
      <strong>The assistant is not available here.</strong>
      <p>{reason}</p>
    </div>
  );
}
