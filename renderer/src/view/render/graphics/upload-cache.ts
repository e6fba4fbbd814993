/** The graphics memory that several caches share. */
export class MemoryBudget {
  bytes = 0;
  readonly maxBytes: number;

  constructor(maxBytes: number) {
    this.maxBytes = maxBytes;
  }
}

interface Upload<Resource> {
  readonly resource: Resource;
  readonly bytes: number;
  idleFrames: number;
}

/** What was copied to the graphics memory, by the object it was copied from. */
export class UploadCache<Source extends object, Resource> {
  readonly #uploads = new Map<Source, Upload<Resource>>();
  readonly #budget: MemoryBudget;
  readonly #maxIdleFrames: number;
  readonly #release: (resource: Resource) => void;

  constructor(budget: MemoryBudget, maxIdleFrames: number, release: (resource: Resource) => void) {
    this.#budget = budget;
    this.#maxIdleFrames = maxIdleFrames;
    this.#release = release;
  }

  get size(): number {
    return this.#uploads.size;
  }

  find(source: Source): Resource | null {
    const upload = this.#uploads.get(source);
    if (!upload) return null;
    upload.idleFrames = 0;
    return upload.resource;
  }

  add(source: Source, resource: Resource, bytes: number): void {
    this.#uploads.set(source, { resource, bytes, idleFrames: 0 });
    this.#budget.bytes += bytes;
  }

  /** Lets go of what wasn't drawn for long, and when memory is short, of everything that this frame didn't draw. */
  endFrame(): void {
    for (const [source, upload] of this.#uploads) {
      const isShort = this.#budget.bytes > this.#budget.maxBytes;
      if (upload.idleFrames > this.#maxIdleFrames || (isShort && upload.idleFrames > 0)) this.#drop(source, upload);
      else upload.idleFrames += 1;
    }
  }

  dispose(): void {
    for (const [source, upload] of this.#uploads) this.#drop(source, upload);
  }

  #drop(source: Source, upload: Upload<Resource>): void {
    this.#uploads.delete(source);
    this.#budget.bytes -= upload.bytes;
    this.#release(upload.resource);
  }
}
