/*
 * Takes a typed model id and stores it only if `isValidModelId` accepts it; otherwise the choice
 * stays as it was. It sets the model alone, so the program must have been chosen before.
 */
import type { ReactNode } from "react";

import { isValidModelId, type AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import { RenameField } from "#interface/kit/fields/rename-field.tsx";

import { assistantActions } from "../../runtime/assistant-actions.ts";

interface ModelIdFieldProps {
  readonly provider: AgentProvider;
  readonly initial: string;
  readonly onClose: () => void;
}

/** For a model that the program doesn't list. */
export const ModelIdField = ({ provider, initial, onClose }: ModelIdFieldProps): ReactNode => (
  <RenameField
    name={initial}
    ariaLabel="Model id"
    placeholder={provider === "opencode" ? "provider/model" : "model id or alias"}
    onRename={(id) => isValidModelId(id) && assistantActions.setModel(id)}
    onClose={onClose}
  />
);
