/*
 * Defines the commands that show or hide the chat, open the web bridge dialog, and add the
 * selection to the chat. Labels and availability that can change are worked out when asked for,
 * from the host, the selection and the assistant store. The `run` functions don't check
 * availability again.
 */
import { getHost } from "#interface/host/get-host.ts";
import { ENABLED, type Availability, type Command } from "#store/commands/command.ts";

import { assistantActions } from "../runtime/assistant-actions.ts";
import { assistantStore } from "../runtime/assistant-store.ts";

import { hasAssistant } from "./assistant-available.ts";
import { webBridgeDialogStore } from "./web-bridge-dialog-store.ts";

const unavailable = (): Availability => ({ enabled: false, reason: getHost().unavailableReason("assistant") });

export const ASSISTANT_COMMANDS: readonly Command[] = [
  {
    id: "view.assistant",
    // A getter, because the list is built once: a plain string would keep the label from when the
    // module was loaded.
    get label() {
      return assistantStore.getState().open ? "Hide assistant" : "Assistant";
    },
    group: "view",
    separatorBefore: true,
    effect: "view",
    adaptive: false,
    keywords: ["ai", "agent", "chat", "claude", "codex", "opencode", "describe part", "skills"],
    availability: () =>
      hasAssistant() ? { enabled: true, recommended: assistantStore.getState().open } : unavailable(),
    run: () => assistantActions.setOpen(!assistantStore.getState().open),
  },
  {
    id: "assistant.webBridge",
    label: "Assistant for the web app…",
    group: "view",
    effect: "view",
    adaptive: false,
    keywords: ["assistant", "bridge", "web", "browser", "pairing", "ai"],
    // Needs the bridge control of the host's `assistant`; a host that has only an
    // `assistantBridge` gets the reason instead.
    availability: () =>
      getHost().assistant?.webBridge
        ? ENABLED
        : { enabled: false, reason: "In the desktop app: it runs the assistant for the web app." },
    run: () => webBridgeDialogStore.setState({ open: true }),
  },
  {
    id: "assistant.mentionSelection",
    label: "Mention in Assistant",
    group: "edit",
    separatorBefore: true,
    effect: "view",
    keywords: ["ai", "agent", "reference", "chat"],
    availability({ selection }) {
      // Asked before the selection, so that nobody is told to select something where no assistant
      // can be reached.
      if (!hasAssistant()) return unavailable();
      if (selection.length === 0) return { enabled: false, reason: "Select a body, face, edge or step first." };
      return { enabled: true, priority: -10 };
    },
    run() {
      assistantActions.addSelection();
      // Opens the chat and leaves an open one open, unlike `view.assistant`, which toggles it.
      assistantActions.setOpen(true);
    },
  },
];
