/*
 * Puts all samples on one sheet, under a bar that changes theme, accent and touch layout. The bar
 * only writes preferences and shows what is stored; the colours and sizes of the page change
 * because followPreferences, started by the page's entry, listens to the same store. The theme
 * style sheet is imported first and the gallery's own last.
 */
import type { ReactNode } from "react";

import "#interface/theme.css";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { SegmentedControl } from "#interface/kit/choices/segmented-control.tsx";
import { historyCardClasses } from "#interface/kit/panels/panel-classes.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { Chat } from "./chat.tsx";
import { Buttons, Choices, Looks, Messages, Popups } from "./controls.tsx";
import { Cards, Panels } from "./surfaces.tsx";

import "./gallery.css";

/**
 * The stored values serve as labels too, so the bar shows exactly what the store holds.
 */
const THEMES = (["light", "dark", "system"] as const).map((value) => ({ value, label: value }));
const ACCENTS = (["blue", "teal", "violet", "green", "pink"] as const).map((value) => ({ value, label: value }));

/** Every control of the kit in its states, for those who work on its look. */
export function Gallery(): ReactNode {
  // Takes the whole state, since the setter is needed along with the values. The Touch box is
  // checked for "on" alone; once clicked, it stores "on" or "off" and no other value.
  const preferences = useSelected(preferencesStore, (state) => state);
  const { theme, accent, tabletLayout } = preferences;
  return (
    <main className="kor-gallery">
      <h1>Control kit</h1>
      <div className={historyCardClasses.paramFull}>
        <SegmentedControl
          aria-label="Theme"
          value={theme}
          options={THEMES}
          onChange={(next) => preferences.setPreference("theme", next)}
        />
        <SegmentedControl
          aria-label="Accent"
          value={accent}
          options={ACCENTS}
          onChange={(next) => preferences.setPreference("accent", next)}
        />
        <Checkbox
          label="Touch"
          checked={tabletLayout === "on"}
          onChange={({ target }) => preferences.setPreference("tabletLayout", target.checked ? "on" : "off")}
        />
      </div>
      <div className="kor-gallery-sheet">
        <Buttons />
        <Choices />
        <Looks />
        <Popups />
        <Cards />
        <Panels />
        <Messages />
        <Chat />
      </div>
    </main>
  );
}
