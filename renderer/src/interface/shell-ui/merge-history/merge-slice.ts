/*
 * Puts the merge on the document store as an action that reports refusals as values, so that
 * callers can show the message without catching anything.
 */
import { defineStoreSlice } from "#store/document/store-slice.ts";

import { mergeHistory, type HistoryMerge } from "./merge-history.ts";
import { MergeRefusal } from "./merge-refusal.ts";
import type { MergeOptions } from "./merged-history.ts";

export type MergeResult =
  | ({ readonly ok: true } & HistoryMerge)
  | { readonly ok: false; /** For the user; nothing has changed. */ readonly message: string };

interface MergeActions {
  mergeHistory(options: MergeOptions): Promise<MergeResult>;
}

export const mergeSlice = defineStoreSlice<MergeActions>((_set, _get, context) => ({
  async mergeHistory(options) {
    try {
      return { ok: true, ...(await mergeHistory(context, options)) };
    } catch (error) {
      // Other errors are thrown on, as they carry no sentence meant for the user.
      if (error instanceof MergeRefusal) return { ok: false, message: error.message };
      throw error;
    }
  },
}));
