/*
 * Registers the assistant's visible parts: its panels, launcher button, viewport overlays and
 * command icons. On install it hands the host's assistant to the runtime, and where the host has
 * none it tries to bring back an earlier pairing through a bridge. That attempt runs on its own
 * and ends in setAssistantBridge if it succeeds.
 */
import MessageSquarePlus from "lucide-react/icons/message-square-plus";
import PenLine from "lucide-react/icons/pen-line";

import { MarkupInkLayer } from "#interface/assistant/quick-edit/markup-ink-layer.tsx";
import { QuickEditCard } from "#interface/assistant/quick-edit/quick-edit-card.tsx";
import { ASSISTANT_KIT } from "#interface/assistant/runtime/assistant-kit.ts";
import { installAssistantRuntime, setAssistantBridge } from "#interface/assistant/runtime/install-runtime.ts";
import { agentModeOverlay } from "#interface/assistant/workspace/agent-mode-overlay.ts";
import { hasAssistant } from "#interface/assistant/workspace/assistant-available.ts";
import { AssistantIslandMount } from "#interface/assistant/workspace/island-mount.tsx";
import { AssistantLauncherButton } from "#interface/assistant/workspace/launcher-button.tsx";
import { PickCandidateLabels } from "#interface/assistant/workspace/pick-candidate-labels.tsx";
import { WebBridgeDialog } from "#interface/assistant/workspace/web-bridge-dialog.tsx";
import { getHost } from "#interface/host/get-host.ts";
import type { UiModule } from "#interface/ui-modules/ui-module.ts";

/** A page in a browser may have been paired before it was loaded again. */
async function restorePairing(): Promise<void> {
  // A host without a bridge gives undefined here, and a bridge with nothing to restore ends the
  // same way: the runtime stays as install left it.
  const bridge = await getHost().assistantBridge?.restore();
  if (bridge) setAssistantBridge(bridge);
}

export const assistantUiModule: UiModule = {
  id: "assistant",
  panels: [
    { id: "assistant", slot: "overlay", order: 500, component: AssistantIslandMount },
    { id: "assistant.quickEdit", slot: "overlay", order: 505, component: QuickEditCard },
    { id: "assistant.webBridge", slot: "overlay", order: 510, component: WebBridgeDialog },
  ],
  modeButtons: [
    {
      id: "assistant",
      order: 300,
      label: "Assistant",
      available: hasAssistant,
      component: AssistantLauncherButton,
    },
  ],
  viewportOverlays: [agentModeOverlay],
  viewportDomOverlays: [
    { id: "assistant.quickEditInk", order: 890, component: MarkupInkLayer },
    { id: "assistant.candidates", order: 900, component: PickCandidateLabels },
  ],
  commandIcons: { "assistant.quickEdit": MessageSquarePlus, "assistant.markup": PenLine },
  install() {
    const host = getHost();
    // The runtime goes in before a pairing is sought, so a restored bridge finds it in place. The
    // host's reason for having no assistant is passed along too.
    installAssistantRuntime(ASSISTANT_KIT, host.assistant, host.unavailableReason("assistant"));
    // Install does not wait for the answer. A pairing that cannot be restored is no error for the
    // user, and the empty catch keeps it from surfacing as an unhandled rejection.
    if (!host.assistant) void restorePairing().catch(() => {});
  },
};
