/*
 * Reads `option` elements into plain data and works out where a key leads in such a list. The
 * positions it takes and gives are indexes into the whole list, disabled options included.
 */
import { Children, isValidElement, type ReactNode } from "react";

export interface SelectOption<Value extends string = string> {
  readonly value: Value;
  readonly label: string;
  readonly disabled?: boolean | undefined;
  /** Why it is disabled. */
  readonly description?: string | undefined;
}

interface OptionProps {
  readonly value?: string | number;
  readonly disabled?: boolean;
  readonly children?: ReactNode;
}

const textOf = (content: ReactNode): string =>
  Children.toArray(content)
    .map((part) => {
      if (isValidElement<OptionProps>(part)) return textOf(part.props.children);
      return typeof part === "object" ? "" : String(part);
    })
    .join("");

/** The `option` elements among the children, at any depth. */
export const optionsIn = (children: ReactNode): SelectOption[] =>
  Children.toArray(children).flatMap((child) => {
    if (!isValidElement<OptionProps>(child)) return [];
    if (child.type !== "option") return optionsIn(child.props.children);
    const text = textOf(child.props.children);
    // Without a `value` the text serves as one. The `??` keeps a numeric 0, which becomes "0".
    const value = String(child.props.value ?? text);
    return [{ value, label: text || value, disabled: child.props.disabled }];
  });

/** The enabled option to which a key leads; the list doesn't wrap. */
export function optionAfterKey(key: string, options: readonly SelectOption[], active: number): number | undefined {
  // Keeps the original indexes: with the second of three disabled it is [0, 2], so ArrowDown from
  // 0 gives 2. From 2 nothing follows and the fallback stays on 2; with none enabled the answer is
  // undefined.
  const enabled = options.flatMap(({ disabled }, index) => (disabled ? [] : [index]));
  if (key === "Home") return enabled[0];
  if (key === "End") return enabled.at(-1);
  if (key === "ArrowDown") return enabled.find((index) => index > active) ?? enabled.at(-1);
  if (key === "ArrowUp") return enabled.findLast((index) => index < active) ?? enabled[0];
  return undefined;
}
