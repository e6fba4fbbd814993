import type { FirstPage } from "../convert-picture.ts";

export interface PdfRequest {
  readonly bytes: Uint8Array;
  /** Where the page lies: the build puts the library's own files beside it. */
  readonly baseUrl: string;
}

export type PdfReply = { readonly page: FirstPage } | { readonly problem: string };
