/*
 * Draws the row of a single item in the tree: icon or colour, name, parts added by other modules,
 * and buttons for the view. Clicks and the keys Enter and Space go to the parent's onSelect, which
 * decides what they mean; renaming and visibility go through the shared item actions, and hover
 * and isolation straight to documentStore. The row and its buttons are memoised apart, so a change
 * of selection need not draw the buttons again. While the name is edited, the buttons make room
 * for the field.
 */
import Axis3d from "lucide-react/icons/axis-3d";
import Eye from "lucide-react/icons/eye";
import EyeOff from "lucide-react/icons/eye-off";
import Focus from "lucide-react/icons/focus";
import Image from "lucide-react/icons/image";
import PencilRuler from "lucide-react/icons/pencil-ruler";
import Pyramid from "lucide-react/icons/pyramid";
import SquareDashed from "lucide-react/icons/square-dashed";
import ZoomIn from "lucide-react/icons/zoom-in";
import { memo, type DragEvent, type KeyboardEvent, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { isEnterAfterClick } from "#interface/kit/key-for-control.ts";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { itemRowParts, type ItemRowPart } from "#interface/ui-modules/item-row-parts.ts";
import { hasPanel } from "#interface/ui-modules/panels.ts";
import { documentStore } from "#store/document/document-store.ts";
import { viewportModeOpensOnDoubleClick } from "#view/extensions/viewport-modes.ts";

import { consumeKey, openSelectionMenuAt, type Modifiers } from "../dock/row-keys.ts";
import { RowName } from "../dock/row-name.tsx";
import { uiStore } from "../ui-store.ts";
import { COLOUR_DIALOG_PANEL, viewDialogStore } from "../view-dialogs.ts";

import { canRename, renameItem, setItemsVisible } from "./item-actions.ts";
import type { ItemsEntry, ItemsEntryKind } from "./items-entries.ts";
import { isOnRow, TreeRow, type RowState } from "./tree-row.tsx";

/**
 * Bodies are left out, as ItemIcon shows their colour instead. A new kind needs an icon here.
 */
const ICONS = { mesh: Pyramid, sketch: PencilRuler, plane: SquareDashed, axis: Axis3d, image: Image };

const TIPS: Partial<Record<ItemsEntryKind, string>> = {
  mesh: "Reference mesh (imported STL): not a solid, never used by modelling operations",
  image: "Reference image: a picture on a plane to trace (edit it in History)",
};

interface ItemRowProps extends RowState {
  readonly entry: ItemsEntry;
  readonly selected: boolean;
  /**
   * Turns the isolate button into one that ends the isolation.
   */
  readonly isolated: boolean;
  /** A sketch of which every region is used. */
  readonly consumed: boolean;
  readonly onSelect: (entry: ItemsEntry, modifiers: Modifiers) => void;
  readonly onDragStart: (entry: ItemsEntry, event: DragEvent) => void;
}

/**
 * Memoised because a tree can have many rows; this helps only while the parent passes the same
 * entry and callbacks from one render to the next.
 */
export const ItemRow = memo(function ItemRow(props: ItemRowProps): ReactNode {
  const { entry, selected, visible, current, renaming, onSelect, onRenaming } = props;
  const { key, kind, item, name } = entry;
  const onKeyDown = (event: KeyboardEvent): void => {
    // Ignores keys that bubble up from the name field and the buttons, which would otherwise
    // select the row while someone types or presses a button.
    if (event.target !== event.currentTarget) return;
    // The click has picked the row for the tool; Enter would take it away again.
    if (isEnterAfterClick(event.key) && documentStore.getState().activeTool) return;
    // The event itself serves as the modifiers, so Shift or Ctrl count with the keyboard just as
    // they do with a click.
    if (event.key === "Enter" || event.key === " ") onSelect(entry, event);
    else if (event.key === "F2" && canRename(entry)) onRenaming(key);
    else return;
    // Keys that did nothing here returned earlier and are left to outer handlers.
    consumeKey(event);
  };
  // Renders the components that modules have registered for a place in the row, "beside" the name
  // or "below" it. Each gets the item and its name.
  const parts = (place: ItemRowPart["place"]): ReactNode =>
    itemRowParts(place).map(({ id, component: Part }) => <Part key={id} item={item} name={name} />);
  // The pointer's hover is shared through documentStore, so other views can react to the row it is
  // on. Touch sets none, as a finger doesn't hover before it presses; leaving clears it for every
  // pointer.
  return (
    <TreeRow
      rowKey={key}
      state={props}
      aria-label={name}
      aria-selected={selected}
      title={TIPS[kind]}
      onClick={(event) => isOnRow(event) && onSelect(entry, event)}
      onDoubleClick={(event) => {
        // A double click on a button or in the name field doesn't count as one on the row.
        if (!isOnRow(event)) return;
        // A sketch opens for editing in place of being renamed. Planes and axes do neither, since
        // canRename refuses them.
        if (kind === "sketch") viewportModeOpensOnDoubleClick(item);
        else if (canRename(entry)) onRenaming(key);
      }}
      onContextMenu={(event) => {
        // The selection menu stays away while the name is being edited.
        if (renaming) return;
        // The menu acts on the selection, so a row outside it is selected first. A row that is
        // already selected leaves the others selected too, and the menu then applies to all of
        // them.
        if (!selected) documentStore.getState().select(item);
        openSelectionMenuAt(event);
      }}
      onKeyDown={onKeyDown}
      onDragStart={(event) => props.onDragStart(entry, event)}
      onPointerEnter={({ pointerType }) => pointerType !== "touch" && documentStore.getState().setHover(item)}
      onPointerLeave={() => documentStore.getState().setHover(null)}
    >
      <ItemIcon entry={entry} current={current} />
      <RowName
        name={name}
        renaming={renaming}
        onRename={(given) => renameItem(entry, given)}
        onClose={() => onRenaming(null)}
      />
      {parts("beside")}
      {!renaming && (
        <ViewButtons
          entry={entry}
          visible={visible}
          current={current}
          isolated={props.isolated}
          consumed={props.consumed}
        />
      )}
      <div className="kor-item-below">{parts("below")}</div>
    </TreeRow>
  );
});

function ItemIcon({ entry: { kind, id, name, color }, current }: Pick<ItemRowProps, "entry" | "current">): ReactNode {
  // Past this check the kind is a body, the one kind without an icon in ICONS.
  if (kind !== "body") {
    const Glyph = ICONS[kind];
    return <Glyph size={15} />;
  }
  const swatch = <span className="kor-item-swatch" style={{ background: color }} />;
  // The swatch is a button only if the colour dialog's panel is registered; otherwise a click on
  // it would open nothing.
  if (!hasPanel(COLOUR_DIALOG_PANEL)) return swatch;
  return (
    <Tooltip content="Colour…" contents>
      <Button
        variant="quiet"
        className="kor-item-colour"
        aria-label={`Colour of ${name}`}
        tabIndex={current ? 0 : -1}
        icon={swatch}
        onClick={() => viewDialogStore.getState().setColourDialog([id])}
      />
    </Tooltip>
  );
}

/** Memoised apart from the row, which renders whenever it is selected. */
const ViewButtons = memo(function ViewButtons(
  props: Pick<ItemRowProps, "entry" | "visible" | "current" | "isolated" | "consumed">,
): ReactNode {
  const { entry, visible, isolated } = props;
  const { kind, id, item, name } = entry;
  // Common to all the buttons: like the row, they can be reached with Tab only while it is the
  // current one.
  const shared = { "data-lock-free": "", tabIndex: props.current ? 0 : -1 };
  const isolate = isolated ? "Stop isolating" : "Isolate";
  const hide = visible ? "Hide" : "Show";
  // Meshes and images get no zoom button, and only bodies can be isolated. The rowAction class is
  // left off when an item is hidden or a body isolated, which sets the button of an unusual state
  // apart. Isolating passes a list with this one body, so it replaces an earlier isolation; null
  // ends it.
  return (
    <span className="kor-item-buttons">
      {kind !== "mesh" && kind !== "image" && (
        <IconButton
          {...shared}
          className={rightStackClasses.rowAction}
          icon={ZoomIn}
          label={`Zoom to ${name}`}
          tip="Zoom to"
          onClick={() => uiStore.getState().sendCamera({ kind: "fitItems", items: [item] })}
        />
      )}
      {kind === "body" && (
        <IconButton
          {...shared}
          className={isolated ? undefined : rightStackClasses.rowAction}
          icon={Focus}
          label={`${isolate} ${name}`}
          tip={isolate}
          pressed={isolated}
          onClick={() => documentStore.getState().setIsolatedBodyIds(isolated ? null : [id])}
        />
      )}
      <IconButton
        {...shared}
        className={visible ? rightStackClasses.rowAction : undefined}
        icon={visible ? Eye : EyeOff}
        label={`${hide} ${name}`}
        tip={props.consumed ? `${hide} (used by an extrude)` : hide}
        onClick={() => setItemsVisible([entry], !visible)}
      />
    </span>
  );
});
