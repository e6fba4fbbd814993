import type { MeshResolution } from "#foundation/formats/mesh-files/mesh-resolution.ts";

interface ExporterOption {
  readonly key: string;
  readonly label: string;
  readonly initial: string;
  readonly choices: readonly { readonly value: string; readonly label: string; readonly description?: string }[];
}

interface ExporterRequest {
  readonly resolution: MeshResolution;
  readonly visibleOnly: boolean;
  /** The chosen value of every option, by key. */
  readonly options: Readonly<Record<string, string>>;
}

interface ExportedFile {
  readonly bytes: Uint8Array<ArrayBuffer>;
  /** With its extension. */
  readonly fileName: string;
  /** Without the dot. */
  readonly extension: string;
  readonly mediaType: string;
  readonly notes?: readonly string[];
}

/** A format that a module adds to Export Model. */
export interface FileExporter {
  readonly id: string;
  readonly module: string;
  readonly label: string;
  readonly description?: string;
  readonly options?: readonly ExporterOption[];
  /** Null when it can run now. */
  unavailableReason(): string | null;
  /** Fails with a message for the user. The signal tells that the user waits no longer. */
  run(request: ExporterRequest, signal?: AbortSignal): Promise<ExportedFile>;
}

const exporters = new Map<string, FileExporter>();

export function registerFileExporter(exporter: FileExporter): void {
  if ((exporters.get(exporter.id) ?? exporter) !== exporter) {
    throw new Error(`File exporter "${exporter.id}" is registered twice`);
  }
  exporters.set(exporter.id, exporter);
}

export const listFileExporters = (): readonly FileExporter[] => [...exporters.values()];

export const fileExporter = (id: string): FileExporter | null => exporters.get(id) ?? null;
