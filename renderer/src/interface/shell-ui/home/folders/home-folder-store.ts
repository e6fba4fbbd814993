/*
 * Holds the Home folders in one observable store and mirrors them to device storage. They are read
 * once, when the module loads; after that each change goes through `update`, which writes before
 * it publishes.
 */
import { deviceStorage } from "#store/device-storage.ts";
import { createStore } from "#store/observable.ts";

import { emptyHomeFolders, type HomeFolders } from "./home-folders.ts";
import { sanitizeHomeFolders } from "./sanitize-folders.ts";

const STORAGE_KEY = "vovarovad.korvath.homeFolders.v1";

interface HomeFolderStore {
  readonly state: HomeFolders;
  readonly update: (change: (state: HomeFolders) => HomeFolders) => void;
}

function loadHomeFolders(): HomeFolders {
  try {
    // With nothing stored this parses to null, which sanitizes to empty folders; malformed JSON
    // throws and ends the same way.
    return sanitizeHomeFolders(JSON.parse(deviceStorage.read(STORAGE_KEY) ?? "null"));
  } catch {
    return emptyHomeFolders();
  }
}

export const homeFolderStore = createStore<HomeFolderStore>((set, get) => ({
  state: loadHomeFolders(),
  update(change) {
    const state = change(get().state);
    // Edits that change nothing return the same object, so comparing identity saves a needless
    // write.
    if (state === get().state) return;
    deviceStorage.write(STORAGE_KEY, JSON.stringify(state));
    set({ state });
  },
}));
