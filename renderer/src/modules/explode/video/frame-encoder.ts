export interface EncodedChunk {
  readonly data: Uint8Array;
  /** Microseconds. */
  readonly timestamp: number;
  readonly key: boolean;
}

/** How far drawing may run ahead: each waiting frame holds a whole picture. */
const LONGEST_QUEUE = 4;

/** The browser's encoder, with all that it has delivered so far. */
export class FrameEncoder {
  readonly chunks: EncodedChunk[] = [];
  /** What decoders have to know about the stream; not every codec has that. */
  description: Uint8Array | null = null;
  readonly #encoder: VideoEncoder;
  #failure: Error | null = null;
  #onChange: (() => void) | null = null;

  constructor(config: VideoEncoderConfig) {
    this.#encoder = new VideoEncoder({
      output: (chunk, metadata) => this.#take(chunk, metadata),
      error: (error) => {
        this.#failure = error;
        this.#onChange?.();
      },
    });
    this.#encoder.addEventListener("dequeue", () => this.#onChange?.());
    this.#encoder.configure(config);
  }

  /** Stops with what the encoder has reported. */
  check(): void {
    if (this.#failure) throw this.#failure;
  }

  /** Resolves once there is room for the next frame. */
  async encode(frame: VideoFrame, keyFrame: boolean): Promise<void> {
    try {
      this.#encoder.encode(frame, { keyFrame });
    } finally {
      frame.close();
    }
    // Timers would do too, but a window in the background gets only one a second.
    while (this.#encoder.encodeQueueSize > LONGEST_QUEUE && !this.#failure) {
      // eslint-disable-next-line no-await-in-loop
      await new Promise<void>((resolve) => {
        this.#onChange = resolve;
      });
    }
    this.check();
  }

  async finish(): Promise<void> {
    try {
      await this.#encoder.flush();
    } finally {
      this.check();
    }
  }

  close(): void {
    if (this.#encoder.state !== "closed") this.#encoder.close();
  }

  #take(chunk: EncodedVideoChunk, metadata?: EncodedVideoChunkMetadata): void {
    const data = new Uint8Array(chunk.byteLength);
    chunk.copyTo(data);
    this.chunks.push({ data, timestamp: chunk.timestamp, key: chunk.type === "key" });
    const description = metadata?.decoderConfig?.description;
    if (description) this.description ??= copyOf(description);
  }
}

const copyOf = (source: AllowSharedBufferSource): Uint8Array =>
  ArrayBuffer.isView(source)
    ? Uint8Array.from(new Uint8Array(source.buffer, source.byteOffset, source.byteLength))
    : Uint8Array.from(new Uint8Array(source));
