import FileInput from "lucide-react/icons/file-input";
import { useEffect, useState, type ReactNode } from "react";

import { uiStore } from "#interface/shell-ui/ui-store.ts";

import { importFiles } from "../imports/import-files.ts";

/** Makes the whole window take files, and says so while some are dragged over it. */
export function FileDrop(): ReactNode {
  const [isOver, setOver] = useState(false);
  useEffect(() => listenToFileDrags(setOver), []);
  return (
    isOver && (
      <div className="kor-file-drop" aria-hidden>
        <div className="ov-surface">
          <FileInput size={28} />
          Drop to import
        </div>
      </div>
    )
  );
}

function listenToFileDrags(setOver: (isOver: boolean) => void): () => void {
  const listening = new AbortController();
  const on = (type: "dragenter" | "dragover" | "dragleave" | "drop", listener: (event: DragEvent) => void): void =>
    window.addEventListener(
      type,
      (event) => {
        if (event.dataTransfer?.types.includes("Files")) listener(event);
      },
      // Before the lists that have drags of their own, and may keep the event to themselves.
      { capture: true, signal: listening.signal },
    );

  // The next element is entered before the last one is left.
  let entered = 0;
  const count = (elements: number): void => {
    entered = Math.max(0, elements);
    setOver(entered > 0);
  };
  on("dragenter", () => count(entered + 1));
  on("dragleave", () => count(entered - 1));
  on("dragover", (event) => {
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = "copy";
  });
  on("drop", (event) => {
    event.preventDefault();
    count(0);
    const files = [...(event.dataTransfer?.files ?? [])];
    if (files.length === 0) return;
    uiStore.getState().setHomeOpen(false);
    void importFiles(files);
  });
  return () => listening.abort();
}
