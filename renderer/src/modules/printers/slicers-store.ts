/*
 * Keeps the list of registered slicers and sends the model to one of them. Each change of the list
 * goes through the host, whose answer replaces the list here. Where the host has no slicers the
 * list stays empty, and opening still works as a download. The outcome of opening is kept as the
 * message and also shown as a notice.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { getHost } from "#interface/host/get-host.ts";
import type { SlicerList, SlicersBridge } from "#interface/host/slicer-bridge.ts";
import { notifyExported } from "#interface/model-export/notify-exported.ts";
import { notify } from "#store/notices.ts";
import { createStore } from "#store/observable.ts";

import { openInSlicer } from "./hand-off.ts";

interface SlicersState extends Pick<SlicerList, "slicers" | "defaultId"> {
  /** Whether slicers can be started from here at all. */
  readonly available: boolean;
  /**
   * A failed request leaves this as it was, so the next open asks for the list again.
   */
  readonly loaded: boolean;
  /** A model is on its way to a slicer. */
  readonly busy: boolean;
  /** The last outcome. */
  readonly message: { readonly text: string; readonly tone: "info" | "warning" } | null;
  readonly dialogOpen: boolean;

  readonly setDialogOpen: (open: boolean) => void;
  readonly refresh: () => Promise<void>;
  readonly add: () => Promise<void>;
  readonly remove: (id: string) => Promise<void>;
  readonly setDefault: (id: string) => Promise<void>;
  /** Without an id in the default slicer. */
  readonly open: (id?: string) => Promise<void>;
}

export const slicersStore = createStore<SlicersState>((set, get) => {
  const warn = (text: string | null): void => set({ message: text === null ? null : { text, tone: "warning" } });
  // Shows a failure as a warning instead of throwing it, so callers needn't catch anything.
  const takeList = async (ask: (service: SlicersBridge) => Promise<SlicerList>): Promise<void> => {
    const service = getHost().slicers;
    try {
      // Without slicers the present list is set again, which merely marks it as loaded.
      const { slicers, defaultId } = service ? await ask(service) : get();
      set({ slicers, defaultId, loaded: true });
    } catch (error) {
      warn(errorText(error));
    }
  };

  return {
    available: getHost().slicers !== undefined,
    slicers: [],
    defaultId: null,
    loaded: false,
    busy: false,
    message: null,
    dialogOpen: false,

    setDialogOpen: (dialogOpen) => set({ dialogOpen }),
    refresh: () => takeList((service) => service.list()),
    add: () =>
      takeList(async (service) => {
        const answer = await service.add();
        // The answer carries an error beside the list; null clears an older message.
        warn(answer.error);
        return answer;
      }),
    remove: (id) => takeList((service) => service.remove(id)),
    setDefault: (id) => takeList((service) => service.setDefault(id)),
    async open(id) {
      if (get().busy) return;
      set({ busy: true, message: null });
      // The default slicer is known only from the list. Without this, opening before the first
      // refresh would find no id and be refused.
      if (!get().loaded) await get().refresh();
      // A rejection gets the same shape as a refusal, so that busy is lowered below in either
      // case.
      const { ok, message: text } = await openInSlicer(id ?? get().defaultId).catch((error: unknown) => ({
        ok: false,
        message: errorText(error),
      }));
      const tone = ok ? "info" : "warning";
      set({ busy: false, message: { text, tone } });
      if (ok) notifyExported(text);
      else notify(text, tone);
    },
  };
});
