/** What the page stores in the browser, by key. */
export type StoredTexts = Readonly<Record<string, string>>;

/** What the page tells the main process. */
export type PageMessage =
  | { readonly type: "call"; readonly id: number; readonly kind: string; readonly args: readonly unknown[] }
  /** The page has loaded, which it also does again. */
  | { readonly type: "loaded" }
  /** The page has stored something; these are all its texts. */
  | { readonly type: "stored"; readonly texts: StoredTexts }
  /** The window may have been maximised or restored. */
  | { readonly type: "resized" };

/** What the main process tells the page. */
export type MainMessage<Content = unknown> =
  | { readonly type: "result"; readonly id: number; readonly value: Content }
  | { readonly type: "failure"; readonly id: number; readonly reason: string }
  /** The content is the list of the listeners' arguments. */
  | { readonly type: "notice"; readonly kind: string; readonly args: Content };

/** What the page's side of the messages has to know; it runs before the page's own scripts. */
export interface InPageSettings {
  /** The page's global function that hands texts to the main process. */
  readonly send: string;
  /** The page's global function that takes texts of the main process, and answers whether anything waits for them. */
  readonly receive: string;
  /** Of the page. */
  readonly address: string;
  /** As the program started. */
  readonly stored: StoredTexts;
  /** The page draws the window's frame. */
  readonly drawsFrame: boolean;
  readonly minWidth: number;
  readonly minHeight: number;
  readonly platform: string;
  readonly versions: { readonly shell: string; readonly engine: string; readonly runtime: string };
}
