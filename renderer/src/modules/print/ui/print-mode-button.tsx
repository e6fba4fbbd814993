/*
 * A toolbar button that switches print mode on and off; its pressed look follows the store, so it
 * stays right when the mode is changed elsewhere, for instance from the panel's close button.
 */
import Printer from "lucide-react/icons/printer";
import type { ReactNode } from "react";

import { ChromeButton, type ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import { useSelected } from "#store/use-selected.ts";

import { togglePrintMode } from "../store/print-mode.ts";
import { printStore } from "../store/print-store.ts";

export const PrintModeButton = ({ layout }: { readonly layout: ChromeLayout }): ReactNode => (
  <ChromeButton
    icon={<Printer size={18} />}
    label="Print"
    tip="Printability: overhangs, walls, build plate (P)"
    layout={layout}
    pressed={useSelected(printStore, ({ enabled }) => enabled)}
    onClick={togglePrintMode}
  />
);
