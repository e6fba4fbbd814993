import type { SketchToolKind } from "./sketch-tool-kind.ts";

interface ToolModes<Mode extends string, State> {
  /** Of the row in the card. */
  readonly label: string;
  readonly ariaLabel: string;
  readonly names: Readonly<Record<Mode, string>>;
  /** What another mode has no use for. */
  readonly cleared?: Partial<State>;
}

type ModeParts<State> = Required<Pick<SketchToolKind<State>, "withOption" | "options" | "summary">>;

/** The option, the row and the summary of a tool that works in one of several ways. */
export function toolModes<State extends { readonly mode: string }>({
  label,
  ariaLabel,
  names,
  cleared,
}: ToolModes<State["mode"], State>): ModeParts<State> {
  const choices = Object.entries<string>(names).map(([value, name]) => ({ value, label: name }));
  const nameOf = (mode: string | undefined) => choices.find(({ value }) => value === mode)?.label;
  return {
    withOption: (tool, { mode }) => (mode !== tool.mode && nameOf(mode) ? { ...tool, ...cleared, mode } : tool),
    options: ({ mode: value }, { setOption }) => [
      {
        kind: "choice",
        id: "mode",
        label,
        ariaLabel,
        value,
        options: choices,
        onChange: (mode) => setOption({ mode }),
      },
    ],
    summary: ({ mode }) => nameOf(mode) ?? "",
  };
}
