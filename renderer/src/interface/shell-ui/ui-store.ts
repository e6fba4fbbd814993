/*
 * Holds the short-lived state of the interface: saved views, open dialogs and menus, and requests
 * from one part to another. A request is a value with a nonce, which a consumer can compare with
 * the last one it handled. Saving a view reads the camera pose and the document's section;
 * restoring one writes the section back to the document store and sends the pose as a camera
 * command. The list of saved views is replaced, not changed in place, and the store's own actions
 * keep it within MAX_SAVED_VIEWS.
 */
import type { ItemKey } from "#foundation/model/items/item-keys.ts";
import { currentCameraPose, type CameraCommand } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { NoticeTone } from "#store/notices.ts";
import { createStore } from "#store/observable.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { MAX_SAVED_VIEWS, newViewName, TOO_MANY_VIEWS, type SavedView } from "./view-state/saved-views.ts";
import { sectionOf, withSection } from "./view-state/section-state.ts";

/** A request counts as new with each nonce, so that the same one can be made twice. */
interface Request {
  readonly nonce: number;
}

interface Notice extends Request {
  readonly text: string;
  readonly tone: NoticeTone;
}

interface ItemRequest extends Request {
  readonly key: ItemKey;
}

interface UiState {
  /** Clicks also reach what is hidden behind the nearest surface. */
  readonly selectThrough: boolean;
  readonly savedViews: readonly SavedView[];
  /**
   * Stays set after it was sent, since no action here puts it back to null.
   */
  readonly cameraCommand: (Request & { readonly command: CameraCommand }) | null;
  /** For the Items panel. */
  readonly revealRequest: ItemRequest | null;
  readonly renameRequest: ItemRequest | null;
  readonly shortcutOverlay: boolean;
  readonly homeOpen: boolean;
  readonly settingsOpen: boolean;
  readonly aboutOpen: boolean;
  /** Where the menu of the selection is open, in pixels of the window. */
  readonly selectionMenu: { readonly x: number; readonly y: number } | null;
  /** While the command search is open: what it starts with. */
  readonly commandSearch: { readonly query: string } | null;
  readonly notice: Notice | null;

  readonly setSelectThrough: (on: boolean) => void;
  /** Answers false without a 3D view, and when there are as many views as can be saved. */
  readonly saveCurrentView: (name?: string) => boolean;
  /**
   * Indexes are positions in savedViews, so deleting a view moves each later one down by one.
   */
  readonly restoreView: (index: number) => void;
  readonly deleteView: (index: number) => void;
  readonly renameView: (index: number, name: string) => void;
  /**
   * Replaces the whole list and silently drops what is beyond the maximum.
   */
  readonly setSavedViews: (views: readonly SavedView[]) => void;
  readonly sendCamera: (command: CameraCommand) => void;
  readonly revealInItems: (key: ItemKey) => void;
  readonly renameInItems: (key: ItemKey) => void;
  readonly setShortcutOverlay: (open: boolean) => void;
  readonly setHomeOpen: (open: boolean) => void;
  readonly setSettingsOpen: (open: boolean) => void;
  readonly setAboutOpen: (open: boolean) => void;
  readonly setSelectionMenu: (at: UiState["selectionMenu"]) => void;
  readonly setCommandSearch: (search: UiState["commandSearch"]) => void;
  readonly notify: (text: string, tone?: NoticeTone) => void;
  readonly clearNotice: () => void;
}

/**
 * Counts on from the request being replaced, and from 0 when there is none: null gives 1, nonce 4
 * gives 5. After clearNotice the next notice is therefore 1 again, so a nonce tells a request from
 * the one before it and is no lasting id.
 */
const nextNonce = (previous: Request | null): number => (previous?.nonce ?? 0) + 1;

/** What panels, commands and the 3D view ask of one another; none of it belongs to the document or to undo. */
export const uiStore = createStore<UiState>((set, get) => ({
  selectThrough: false,
  savedViews: [],
  cameraCommand: null,
  revealRequest: null,
  renameRequest: null,
  shortcutOverlay: false,
  homeOpen: preferencesStore.getState().showHomeOnStartup,
  settingsOpen: false,
  aboutOpen: false,
  selectionMenu: null,
  commandSearch: null,
  notice: null,

  setSelectThrough: (selectThrough) => set({ selectThrough }),

  saveCurrentView(name) {
    const { savedViews } = get();
    const pose = currentCameraPose();
    // Checked before the limit, so that without a camera the save fails with no notice, even when
    // the list is full.
    if (!pose) return false;
    if (savedViews.length >= MAX_SAVED_VIEWS) {
      get().notify(TOO_MANY_VIEWS, "warning");
      return false;
    }
    // Taken at the moment of saving, so that later changes to the section do not reach the view.
    const section = sectionOf(documentStore.getState().viewState);
    set({ savedViews: [...savedViews, { name: newViewName(savedViews, name), pose, section }] });
    return true;
  },
  restoreView(index) {
    const view = get().savedViews[index];
    // An index outside the list does nothing, and sends no camera command either.
    if (!view) return;
    const { pose, section } = view;
    // A view without a section leaves the document's section as it is, rather than switching it
    // off.
    if (section) documentStore.setState(({ viewState }) => ({ viewState: withSection(viewState, section) }));
    get().sendCamera({ kind: "pose", pose });
  },
  // An index that matches nothing keeps every view, though in a new array.
  deleteView: (index) => set({ savedViews: get().savedViews.filter((_, other) => other !== index) }),
  renameView(index, name) {
    const { savedViews } = get();
    const view = savedViews[index];
    const given = name.trim();
    // The check on the view must come first, because Array.with throws a RangeError for an index
    // outside the list. A name that is blank after trimming keeps the old one.
    if (view && given !== "") set({ savedViews: savedViews.with(index, { ...view, name: given }) });
  },
  setSavedViews(views) {
    // Setting an empty list over an empty one would only put a new array in place of an equal one,
    // which looks like a change to whoever compares by reference.
    const isEmpty = views.length === 0 && get().savedViews.length === 0;
    if (!isEmpty) set({ savedViews: views.slice(0, MAX_SAVED_VIEWS) });
  },

  // Sending the same pose twice gives two commands with different nonces, so restoring a view
  // again after moving the camera still counts as a new request.
  sendCamera: (command) => set({ cameraCommand: { command, nonce: nextNonce(get().cameraCommand) } }),
  revealInItems: (key) => set({ revealRequest: { key, nonce: nextNonce(get().revealRequest) } }),
  renameInItems: (key) => set({ renameRequest: { key, nonce: nextNonce(get().renameRequest) } }),
  setShortcutOverlay: (shortcutOverlay) => set({ shortcutOverlay }),
  setHomeOpen: (homeOpen) => set({ homeOpen }),
  setSettingsOpen: (settingsOpen) => set({ settingsOpen }),
  setAboutOpen: (aboutOpen) => set({ aboutOpen }),
  setSelectionMenu: (selectionMenu) => set({ selectionMenu }),
  setCommandSearch: (commandSearch) => set({ commandSearch }),
  notify: (text, tone = "info") => set({ notice: { text, tone, nonce: nextNonce(get().notice) } }),
  clearNotice: () => set({ notice: null }),
}));
