import { useLayoutEffect, useRef, type ReactNode } from "react";

import { isValidModelId, type AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import { TextField } from "#interface/kit/field.tsx";
import { useTextEntry } from "#interface/kit/text-entry.ts";

import { assistantActions } from "../../runtime/assistant-actions.ts";

interface ModelIdFieldProps {
  readonly provider: AgentProvider;
  readonly initial: string;
  readonly onClose: () => void;
}

/** For a model that the program doesn't list. */
export function ModelIdField({ provider, initial, onClose }: ModelIdFieldProps): ReactNode {
  const field = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => field.current?.focus(), []);
  const { input } = useTextEntry({
    text: initial,
    selectOnFocus: true,
    commit(typed) {
      const id = typed.trim();
      if (isValidModelId(id)) assistantActions.setModel(id);
      return undefined;
    },
    onRevert: () => field.current?.blur(),
  });
  return (
    <TextField
      ref={field}
      aria-label="Model id"
      placeholder={provider === "opencode" ? "provider/model" : "model id or alias"}
      {...input}
      onBlur={(event) => {
        input.onBlur(event);
        onClose();
      }}
    />
  );
}
