import { randomInt, timingSafeEqual } from "node:crypto";
import { setTimeout as delay } from "node:timers/promises";

const DIGITS = 8;
const MAX_PAIRING_FAILURES = 5;
/** A new code after some failures doesn't make guessing slower, but this does. */
const WAIT_AFTER_FAILURE_MS = 200;

/** What the user copies from the bridge to the page. Each code pairs one page. */
export class PairingCode {
  readonly #tell: (code: string) => void;
  #code: string;
  #failures = 0;
  #lastCheck: Promise<unknown> = Promise.resolve();

  constructor(tell: (code: string) => void, first?: string) {
    this.#tell = tell;
    this.#code = first ?? randomCode();
    tell(this.#code);
  }

  get current(): string {
    return this.#code;
  }

  /** Answers whether it is the code, one question after the other. */
  check(given: string): Promise<boolean> {
    const checked = this.#lastCheck.then(() => this.#compare(given));
    this.#lastCheck = checked;
    return checked;
  }

  async #compare(given: string): Promise<boolean> {
    const [wanted, found] = [Buffer.from(this.#code), Buffer.from(given)];
    const isRight = wanted.length === found.length && timingSafeEqual(wanted, found);
    if (!isRight) {
      this.#failures += 1;
      await delay(WAIT_AFTER_FAILURE_MS, undefined, { ref: false });
    }
    if (isRight || this.#failures >= MAX_PAIRING_FAILURES) {
      this.#failures = 0;
      this.#code = randomCode();
      this.#tell(this.#code);
    }
    return isRight;
  }
}

const randomCode = (): string => String(randomInt(10 ** DIGITS)).padStart(DIGITS, "0");
