/*
 * Renders a menu as a popup, puts the focus on one of its items and moves it by key. Each menu
 * hands its items a closing function through `CloseMenuContext`, and reads the one of the menu
 * around it, if there is one. So a chosen item closes its own menu first and then those further
 * out. Whether there is such an outer function also decides how far key events travel and where
 * the popup is rendered.
 */
import {
  use,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  type CSSProperties,
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  type RefObject,
} from "react";

import { classNames } from "../class-names.ts";
import { useFocusReturn, wrappedMove } from "../focus.ts";
import { useDismissal } from "../layers/dismissal.ts";
import { useFollowAnchor, useKeepInViewport, type PlacementRequest } from "../layers/follow-anchor.ts";
import { keepToItself, OverlayLayer } from "../layers/overlay-layer.tsx";
import { useCloseWithProject } from "../layers/use-close-with-project.ts";

import { CloseMenuContext, ownItems } from "./menu-context.ts";

import "./menu.css";

interface MenuProps {
  readonly children: ReactNode;
  readonly onClose: () => void;
  readonly id?: string;
  readonly ariaLabel?: string | undefined;
  readonly className?: string | undefined;
  readonly style?: CSSProperties;
  readonly autoFocus?: boolean;
  readonly menuRef?: Ref<HTMLDivElement | null>;
  readonly onKeyDown?: (event: KeyboardEvent<HTMLDivElement>) => void;
  /** Without one the menu stands where its styles put it. */
  readonly placement?: PlacementRequest;
  /** A press on it is left to its own click, and it gets the focus back. */
  readonly triggerRef?: RefObject<HTMLElement | null>;
}

/** Shown for as long as it is rendered. Keys pressed in it reach no command. */
export function Menu(props: MenuProps): ReactNode {
  const {
    children,
    onClose,
    id,
    ariaLabel = "Menu",
    className,
    style,
    autoFocus = true,
    placement,
    triggerRef,
  } = props;
  const menu = useRef<HTMLDivElement>(null);
  // Null in the outermost menu. Elsewhere this is the `closeAll` of the menu around it, which
  // marks this one as a submenu.
  const closeParent = use(CloseMenuContext);
  useImperativeHandle<HTMLDivElement | null, HTMLDivElement | null>(props.menuRef, () => menu.current);
  useFollowAnchor(menu, placement ?? null);
  useKeepInViewport(menu, !placement);
  useDismissal(menu, triggerRef, onClose);
  useCloseWithProject(onClose);
  useFocusReturn(menu, triggerRef);
  useLayoutEffect(() => {
    // With no enabled item the menu itself takes the focus, which its `tabIndex` of -1 allows, so
    // that keys still reach `takeKey`.
    if (autoFocus) (ownItems(menu.current)[0] ?? menu.current)?.focus({ preventScroll: true });
  }, [autoFocus]);

  const closeAll = (): void => {
    onClose();
    closeParent?.();
  };
  const takeKey = (event: KeyboardEvent<HTMLDivElement>): void => {
    props.onKeyDown?.(event);
    // A submenu lets the key bubble on to the menus around it, and the outermost one stops it
    // there.
    if (!closeParent) event.stopPropagation();
    const { key, target, currentTarget } = event;
    // The caller's handler ran first and can claim a key with `preventDefault`. A key that a
    // submenu has handled arrives here marked the same way.
    if (event.defaultPrevented || !(target instanceof HTMLElement)) return;
    // A key from an item of a submenu has a nearer menu than this one, and a text field needs the
    // arrow keys for itself.
    if (target.closest("[role=menu]") !== currentTarget || target.matches("input")) return;
    const items = ownItems(currentTarget);
    // With the focus on the menu itself `indexOf` gives -1, which becomes 0, so the move counts
    // from the first item.
    const to = wrappedMove(key, Math.max(0, items.indexOf(target)), items.length);
    if (to === undefined && key !== "Tab") return;
    event.preventDefault();
    if (to === undefined) closeAll();
    else items[to]?.focus();
  };
  const popup = (
    <div
      ref={menu}
      id={id}
      className={classNames("ov-surface ov-popup ov-menu", className)}
      style={style}
      role="menu"
      tabIndex={-1}
      aria-label={ariaLabel}
      onKeyDown={takeKey}
      onPointerMove={keepToItself}
      onPointerUp={keepToItself}
      onContextMenu={(event) => event.preventDefault()}
    >
      <CloseMenuContext value={closeAll}>{children}</CloseMenuContext>
    </div>
  );
  // A submenu stays inside its menu, or a press in it would count as outside.
  return placement && !closeParent ? <OverlayLayer>{popup}</OverlayLayer> : popup;
}

interface ContextMenuProps extends Omit<MenuProps, "placement"> {
  /** In pixels of the window. */
  readonly x: number;
  readonly y: number;
}

export const ContextMenu = ({ x, y, ...menu }: ContextMenuProps): ReactNode => (
  <Menu {...menu} placement={{ point: { x, y } }} />
);

export const MenuSeparator = (): ReactNode => <hr className="ov-menu-separator" />;

export const MenuHeading = ({ children }: { readonly children: ReactNode }): ReactNode => (
  <div className="ov-menu-heading">{children}</div>
);
