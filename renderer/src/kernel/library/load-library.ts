import type { KernelStatus } from "./kernel-status.ts";
import type { Oc } from "./oc.ts";
import { openLibrary } from "./open-library.ts";

type ReportStatus = (status: KernelStatus) => void;

const PROGRESS_INTERVAL_MS = 100;
/** The download's share of the whole start. */
const DOWNLOAD_SHARE = 0.8;

const loading = (message: string, progress: number | null): KernelStatus => ({
  status: "loading",
  message,
  progress,
  loadMs: null,
});

/** Starts the CAD library, after downloading it when only its address is given. */
export function loadLibrary(source: string | BufferSource, report: ReportStatus): Promise<Oc> {
  if (typeof source === "string") return downloadLibrary(source, report);
  report(loading("Starting CAD kernel…", 0));
  return openLibrary(async (imports) => (await WebAssembly.instantiate(source, imports)).instance);
}

function downloadLibrary(address: string, report: ReportStatus): Promise<Oc> {
  report(loading("Loading CAD kernel…", 0));
  return openLibrary(async (imports) => {
    const response = await fetch(address, { credentials: "same-origin" });
    if (!response.ok) throw new Error(`HTTP ${response.status} for ${address}`);
    const counted = response.clone().body?.pipeThrough(countBytes(sizeOf(response), report));
    // Why a download fails is told by the one that is compiled.
    const counting = counted?.pipeTo(new WritableStream()).catch(() => {});
    // The browser keeps the optimized code for the next start, but only for an answer that comes straight from a server.
    const { instance } = await WebAssembly.instantiateStreaming(response, imports);
    await counting;
    return instance;
  });
}

/** Null when the size is that of the compressed file. */
function sizeOf({ headers }: Response): number | null {
  const isPlain = (headers.get("Content-Encoding") ?? "identity") === "identity";
  const size = Number(headers.get("Content-Length"));
  return isPlain && size > 0 ? size : null;
}

function countBytes(total: number | null, report: ReportStatus): TransformStream<Uint8Array, Uint8Array> {
  let loaded = 0;
  let reportedAt = performance.now();
  return new TransformStream({
    transform(piece, controller) {
      controller.enqueue(piece);
      loaded += piece.byteLength;
      if (performance.now() - reportedAt <= PROGRESS_INTERVAL_MS) return;
      reportedAt = performance.now();
      const amount = total === null ? megabytes(loaded) : `${megabytes(loaded)} of ${megabytes(total)}`;
      const progress = total === null ? null : DOWNLOAD_SHARE * Math.min(1, loaded / total);
      report(loading(`Loading CAD kernel… ${amount} MB`, progress));
    },
    flush: () => report(loading("Starting CAD kernel…", 0.85)),
  });
}

const megabytes = (bytes: number): string => (bytes / 1_048_576).toFixed(1);
