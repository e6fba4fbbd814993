import { createContext } from "react";

/** Closes the menu around an item, and those that it was opened from; null outside any menu. */
export const CloseMenuContext = createContext<(() => void) | null>(null);

/** The enabled items of a menu, without those of its submenus. */
export const ownItems = (menu: Element | null): HTMLElement[] =>
  [...(menu?.querySelectorAll<HTMLElement>("[role^=menuitem]") ?? [])].filter(
    (item) => !item.matches(":disabled") && item.closest("[role=menu]") === menu,
  );
