/*
 * Remembers for each card whether its further options are unfolded. The stored text is read once,
 * when a store is created; from then on the state in memory leads, and each change writes the
 * whole record back to storage.
 */
import { isBoolean, isRecord } from "#foundation/basics/values/value-tests.ts";
import { deviceStorage, type DeviceStorage } from "#store/device-storage.ts";
import { createStore, type Store } from "#store/observable.ts";

const STORAGE_KEY = "vovarovad.korvath.toolCardMore.v1";

interface ToolCardMoreState {
  /** By card id. */
  readonly open: Readonly<Record<string, boolean>>;
  readonly setOpen: (cardId: string, open: boolean) => void;
}

function parseFolds(text: string | null): ToolCardMoreState["open"] {
  try {
    // Null, when nothing is stored, becomes an empty text, which JSON.parse refuses; the catch
    // then gives an empty record, as it does for damaged text.
    const stored: unknown = JSON.parse(text ?? "");
    const entries = isRecord(stored) ? Object.entries(stored) : [];
    return Object.fromEntries(entries.filter((entry): entry is [string, boolean] => isBoolean(entry[1])));
  } catch {
    return {};
  }
}

export const createToolCardMoreStore = (storage: DeviceStorage): Store<ToolCardMoreState> =>
  createStore<ToolCardMoreState>((set, get) => ({
    open: parseFolds(storage.read(STORAGE_KEY)),
    setOpen(cardId, open) {
      // Has to come before the write, which takes the record from the updated state.
      set({ open: { ...get().open, [cardId]: open } });
      storage.write(STORAGE_KEY, JSON.stringify(get().open));
    },
  }));

/** Which cards show their "More options", from one start of the program to the next. */
export const toolCardMoreStore = createToolCardMoreStore(deviceStorage);
