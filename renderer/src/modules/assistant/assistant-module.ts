/*
 * Registers the assistant's share of the core: its commands, API methods for skills, attachments
 * and the viewer scene, and two savers among the file format fields. Those are plain lists, placed
 * among the entries of other modules by shared order constants. The agent session is made in
 * install, because it needs the kernel that is handed over there.
 */
import { AgentApiSession } from "#interface/agent-api/session/agent-api-session.ts";
import { appSessionHost } from "#interface/agent-api/session/app-session-host.ts";
import { assistantSessionsSaver } from "#interface/assistant/conversations/sessions-saver.ts";
import { ATTACHMENT_METHOD } from "#interface/assistant/quick-edit/attachment-method.ts";
import { QUICK_EDIT_COMMANDS } from "#interface/assistant/quick-edit/quick-edit-commands.ts";
import { currentTurnLeaseId } from "#interface/assistant/runtime/assistant-runtime.ts";
import { attachAssistantSession } from "#interface/assistant/runtime/install-runtime.ts";
import { projectSkillsSaver } from "#interface/assistant/skills/project-skills.ts";
import { SKILL_METHODS } from "#interface/assistant/skills/skill-methods.ts";
import { ASSISTANT_COMMANDS } from "#interface/assistant/workspace/assistant-commands.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { VIEWER_SCENE_METHOD } from "./viewer/scene-method.ts";

export const assistantModule: CoreModule = {
  id: "assistant",
  commands: [{ order: COMMAND_GROUP_ORDER.assistant, commands: [...ASSISTANT_COMMANDS, ...QUICK_EDIT_COMMANDS] }],
  api: {
    methods: [
      { order: API_ORDER.methods.skills, methods: { ...SKILL_METHODS, "assistant.attachment": ATTACHMENT_METHOD } },
      { order: API_ORDER.methods.viewer, methods: { "viewer.scene": VIEWER_SCENE_METHOD } },
    ],
  },
  fileFormatFields: [projectSkillsSaver, assistantSessionsSaver],
  install({ kernel }) {
    // The host marks this session as the assistant's and ties it to the lease of the current turn.
    const host = appSessionHost({ kind: "assistant", leaseId: currentTurnLeaseId });
    // The session and the runtime it is attached to get the same document store, so both work on
    // one document.
    attachAssistantSession({ session: new AgentApiSession(documentStore, kernel, host), store: documentStore });
  },
};
