import type { ActionOption, ToolOption } from "#interface/ui-modules/tool-option.ts";

/** What the card of the Joint or the Instance tool shows and does. */
export interface AssemblyCard {
  readonly cardId: string;
  readonly title: string;
  readonly ariaLabel: string;
  readonly hint?: string;
  readonly about?: string;
  readonly meta?: string | undefined;
  readonly options: readonly ToolOption[];
  readonly onDone: () => void;
  readonly onClose: () => void;
}

export const doneOption = (onRun: () => void, disabled = false): ActionOption => ({
  kind: "action",
  id: "done",
  label: "",
  text: "Done",
  icon: "check",
  primary: true,
  disabled,
  onRun,
});
