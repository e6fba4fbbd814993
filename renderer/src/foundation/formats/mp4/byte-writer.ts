import { joinBytes } from "#foundation/basics/bytes/join-bytes.ts";

/** Grows as it is written to. The first byte of a number is its highest. */
export class ByteWriter {
  readonly #chunks: Uint8Array[] = [];
  #length = 0;

  get length(): number {
    return this.#length;
  }

  bytes(chunk: Uint8Array): this {
    this.#chunks.push(chunk);
    this.#length += chunk.length;
    return this;
  }

  u8(value: number): this {
    return this.#number(value, 1);
  }

  u16(value: number): this {
    return this.#number(value, 2);
  }

  u24(value: number): this {
    return this.#number(value, 3);
  }

  u32(value: number): this {
    return this.#number(value, 4);
  }

  /** The same bits as an unsigned number modulo 2 ** 32. */
  i32(value: number): this {
    return this.#number(value, 4);
  }

  ascii(text: string): this {
    return this.bytes(new TextEncoder().encode(text));
  }

  zeros(count: number): this {
    return this.bytes(new Uint8Array(count));
  }

  concat(): Uint8Array<ArrayBuffer> {
    return joinBytes(this.#chunks);
  }

  #number(value: number, size: number): this {
    return this.bytes(Uint8Array.from({ length: size }, (_, at) => value >>> (8 * (size - 1 - at))));
  }
}
