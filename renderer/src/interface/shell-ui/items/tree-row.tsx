import type { ComponentProps, CSSProperties, ReactNode, SyntheticEvent } from "react";

import type { ItemKey } from "#foundation/model/items/item-keys.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";

/** What the panel tells each of its rows. */
export interface RowState {
  readonly depth: number;
  readonly visible: boolean;
  /** The one that Tab reaches. */
  readonly current: boolean;
  readonly flashing: boolean;
  readonly renaming: boolean;
  /** Null closes the field. */
  readonly onRenaming: (key: ItemKey | null) => void;
}

interface TreeRowProps extends ComponentProps<"div"> {
  readonly rowKey: ItemKey;
  readonly state: RowState;
}

/** Whether the row itself is meant, and none of its controls. */
export const isOnRow = ({ target }: SyntheticEvent): boolean =>
  target instanceof Element && target.closest("button, input") === null;

export function TreeRow({ rowKey, state, ...row }: TreeRowProps): ReactNode {
  const indent: CSSProperties & { "--depth": number } = { "--depth": state.depth };
  return (
    <div
      {...row}
      role="treeitem"
      aria-level={state.depth + 1}
      aria-selected={row["aria-selected"] ?? false}
      className={`${rightStackClasses.row} kor-item`}
      style={indent}
      tabIndex={state.current ? 0 : -1}
      draggable={!state.renaming}
      data-row-key={rowKey}
      data-dimmed={!state.visible}
      data-flashing={state.flashing || undefined}
    />
  );
}
