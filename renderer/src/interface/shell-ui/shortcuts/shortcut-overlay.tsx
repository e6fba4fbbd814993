/*
 * Shows the gestures and shortcuts in a dialog for as long as the overlay flag in the UI store is
 * set. The outer component watches that flag alone and mounts the sheet on demand, so the Escape
 * handler and the subscription to the preferences exist only while it is open. The contents come
 * from shortcutSections at each render. Escape, the Close button and a press beside the sheet all
 * end in the same function, which clears the flag.
 */
import X from "lucide-react/icons/x";
import type { ReactNode } from "react";

import { navigationPresetById } from "#foundation/viewing/input/navigation.ts";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { KeyCaps } from "#interface/kit/key-caps.tsx";
import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { OverlayLayer } from "#interface/kit/layers/overlay-layer.tsx";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { uiStore } from "../ui-store.ts";

import { shortcutSections } from "./shortcut-sections.ts";

import "./shortcuts.css";

const closeShortcutOverlay = (): void => uiStore.getState().setShortcutOverlay(false);

export function ShortcutOverlay(): ReactNode {
  return useSelected(uiStore, (state) => state.shortcutOverlay) && <Sheet />;
}

/** It takes neither the focus nor the keys: whoever holds Ctrl to look one up goes on to press it. */
function Sheet(): ReactNode {
  // The whole state is selected because the sections depend on several preferences; a change to
  // one of them updates the open sheet.
  const preferences = useSelected(preferencesStore, (whole) => whole);
  useEscapeHandler("modal", closeShortcutOverlay);
  // Presses inside the sheet bubble up to the surrounding layer too. Comparing the target with the
  // current target lets only a press on the bare layer close it.
  return (
    <OverlayLayer>
      <div
        className="ov-dialog-layer"
        role="none"
        onPointerDown={(event) => event.target === event.currentTarget && closeShortcutOverlay()}
      >
        <div
          className="ov-surface ov-dialog kor-shortcut-sheet"
          role="dialog"
          aria-modal
          aria-label="Keyboard shortcuts"
          data-lets-keys-through=""
        >
          <div className="ov-dialog-header">
            <h2>
              Keyboard shortcuts
              <small className="ov-hint">
                {navigationPresetById(preferences.navigationPreset).label} navigation · single-key hotkeys{" "}
                {preferences.singleKeyHotkeys ? "on" : "off"}
              </small>
            </h2>
            <IconButton icon={X} label="Close" onClick={closeShortcutOverlay} />
          </div>
          {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- it scrolls */}
          <div className="ov-dialog-body" tabIndex={0}>
            <div className="kor-shortcut-columns">
              {shortcutSections(preferences).map(({ title, rows }) => (
                <section key={title}>
                  <h3>{title}</h3>
                  {rows.map(([label, keys]) => (
                    <div key={`${label} ${keys}`} className="kor-shortcut-row">
                      <span className="ov-spacer">{label}</span>
                      <KeyCaps shortcut={keys} />
                    </div>
                  ))}
                </section>
              ))}
            </div>
          </div>
        </div>
      </div>
    </OverlayLayer>
  );
}
