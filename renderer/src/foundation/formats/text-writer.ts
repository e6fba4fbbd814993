/*
 * Formats numbers and text for files, either as a string or straight into a growing byte buffer.
 * The writing methods append at a shared size and answer the writer itself, so calls can be
 * chained; each reserves room before it touches the buffer.
 */
import { shortDecimal } from "#foundation/basics/text/display-units.ts";

const DECIMALS = 6;
const PARTS = 10 ** DECIMALS;
const [ZERO, MINUS, POINT] = [48, 45, 46];

/** A number as files hold it: to six decimals, without needless zeros. */
export const decimalText = (value: number): string => shortDecimal(value, DECIMALS);

/** Writes a text straight into its bytes: meshes have millions of numbers, and a string for each takes seconds. */
export class TextWriter {
  #buffer = new Uint8Array(2 ** 16);
  #size = 0;
  readonly #encoder = new TextEncoder();

  text(text: string): this {
    // A UTF-16 unit takes at most three bytes in UTF-8.
    this.#reserve(3 * text.length);
    for (let at = 0; at < text.length; at++) {
      const code = text.charCodeAt(at);
      if (code > 127) {
        // From the first character beyond ASCII the rest is encoded in one go, which also keeps
        // surrogate pairs whole.
        this.#size += this.#encoder.encodeInto(text.slice(at), this.#buffer.subarray(this.#size)).written;
        break;
      }
      this.#buffer[this.#size++] = code;
    }
    return this;
  }

  lines(...lines: readonly string[]): this {
    for (const line of lines) this.text(line).text("\n");
    return this;
  }

  /** Not negative, and below 2³². */
  integer(value: number, leastDigits = 1): this {
    let digits = leastDigits;
    // Past ten digits the table has no entry, and Infinity ends the loop.
    while (value >= (POWERS_OF_TEN[digits] ?? Infinity)) digits++;
    this.#reserve(digits);
    // Fills the digits from the last to the first, with leading zeros up to `leastDigits`.
    for (let at = this.#size + digits - 1, rest = value; at >= this.#size; at--, rest = (rest / 10) >>> 0) {
      this.#buffer[at] = ZERO + (rest % 10);
    }
    this.#size += digits;
    return this;
  }

  /** As `decimalText`. */
  decimal(value: number): this {
    // Below this limit the whole part fits `integer` and the millionths stay exact integers; NaN
    // takes this way too.
    if (!(Math.abs(value) < 1e9)) return this.text(decimalText(value));
    // Rounding before the split lets a carry reach the whole part: 9.9999996 becomes 10,000,000
    // parts, so "10".
    const parts = Math.round(Math.abs(value) * PARTS);
    const whole = Math.floor(parts / PARTS);
    const fraction = parts - whole * PARTS;
    // A value that rounds to zero gets no sign.
    if (value < 0 && parts > 0) this.#byte(MINUS);
    this.integer(whole);
    if (fraction === 0) return this;
    this.#byte(POINT);
    this.integer(fraction, DECIMALS);
    // Stops before the point, since the fraction isn't zero: 10.00003 leaves 30 parts, written as
    // "000030" and cut to "00003".
    while (this.#buffer[this.#size - 1] === ZERO) this.#size--;
    return this;
  }

  /**
   * A view and no copy; the buffer behind it may be longer than the text.
   */
  bytes(): Uint8Array<ArrayBuffer> {
    return this.#buffer.subarray(0, this.#size);
  }

  #byte(code: number): void {
    this.#reserve(1);
    this.#buffer[this.#size++] = code;
  }

  #reserve(more: number): void {
    if (this.#size + more <= this.#buffer.length) return;
    // Doubling keeps the copying rare.
    const larger = new Uint8Array(2 * (this.#size + more));
    larger.set(this.bytes());
    this.#buffer = larger;
  }
}

const POWERS_OF_TEN = Array.from({ length: 10 }, (_, digits) => 10 ** digits);
