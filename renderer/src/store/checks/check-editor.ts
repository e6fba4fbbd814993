type OpenEditor = (checkId: string) => void;

let opener: OpenEditor | null = null;

/** The panel that shows the checks also edits them. */
export function setCheckEditorOpener(open: OpenEditor | null): void {
  opener = open;
}

export const openCheckEditor: OpenEditor = (checkId) => opener?.(checkId);
