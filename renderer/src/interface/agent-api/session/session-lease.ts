import { acquireLease, currentLease, isLeaseHeld, releaseLease, type EditLease } from "#store/edit-lease.ts";

import { ApiError } from "../errors/api-error.ts";
import { busyLeaseError } from "../errors/error-makers.ts";

import type { LeaseStatus } from "./lease-status.ts";
import type { LeaseSource, OutsideClient } from "./session-host.ts";

const IDLE_MS = 60_000;
const IDLE_IN_TRANSACTION_MS = 120_000;
const LONGEST_LABEL = 60;

/** How one session comes by the right to edit the document, and when it gives it back. */
export class SessionLease {
  readonly #source: LeaseSource | undefined;
  readonly #onStop: () => void;
  /** The lease that an outside client took. */
  #own: EditLease | null = null;
  /** The client asked for it, so it outlasts the request. */
  #isKept = false;
  #idleTimer: ReturnType<typeof setTimeout> | undefined;

  /** `onStop` is called when the user stops an outside client. */
  constructor(source: LeaseSource | undefined, onStop: () => void) {
    this.#source = source;
    this.#onStop = onStop;
  }

  /** The lease that a request runs under; fails while somebody else may write. */
  forRequest(method: string, isWrite: boolean): string | undefined {
    const needsLease = isWrite && method !== "lease.release";
    const source = this.#source;
    if (source?.kind === "external") return this.#forOutsideClient(source, method, needsLease);

    const turnLease = source?.leaseId() ?? undefined;
    if (isLeaseHeld(turnLease)) return turnLease;
    if (!needsLease) return undefined;
    const other = currentLease();
    if (other) throw busyLeaseError(other);
    if (!source) return undefined;
    const hint = "The assistant writes only during a turn the user started.";
    throw new ApiError("busy", "No assistant turn is running in the app", { hint });
  }

  /** Called after every request that `forRequest` let pass. */
  afterRequest(isTransactionOpen: boolean): void {
    if (!this.#own || this.#source?.kind !== "external") return;
    if (!this.#isKept && !isTransactionOpen) {
      this.drop();
      return;
    }
    const idleMs = isTransactionOpen ? IDLE_IN_TRANSACTION_MS : (this.#source.idleMs ?? IDLE_MS);
    clearTimeout(this.#idleTimer);
    this.#idleTimer = setTimeout(() => this.drop(), idleMs);
  }

  status(): LeaseStatus {
    const lease = currentLease();
    if (!lease) return { held: false, mine: false };
    const { id, holder, label, since, stopping } = lease;
    const ownId = this.#source?.kind === "assistant" ? this.#source.leaseId() : this.#own?.id;
    return { held: true, mine: id === ownId, holder, label, since: new Date(since).toISOString(), stopping };
  }

  /** Keeps the lease, or takes one, until the client releases it or falls silent. */
  acquire(label = ""): void {
    const source = this.#source;
    if (source?.kind !== "external") return;
    const name = label.trim().slice(0, LONGEST_LABEL);
    if (!this.#own) this.#take(name === "" ? source.label : `External agent: ${name}`, source, false);
    this.#isKept = true;
  }

  /** Only a lease that the session took itself. */
  drop(): void {
    clearTimeout(this.#idleTimer);
    if (this.#own) releaseLease(this.#own.id);
    this.#own = null;
    this.#isKept = false;
  }

  #forOutsideClient(source: OutsideClient, method: string, needsLease: boolean): string | undefined {
    // However long the request takes, the client is not idle.
    clearTimeout(this.#idleTimer);
    if (this.#own && !isLeaseHeld(this.#own.id)) this.drop();
    if (this.#own) return this.#own.id;
    if (!needsLease) return undefined;
    const other = currentLease();
    if (other) throw busyLeaseError(other);
    // That method takes one that lasts.
    return method === "lease.acquire" ? undefined : this.#take(source.label, source, true).id;
  }

  #take(label: string, source: OutsideClient, transient: boolean): EditLease {
    const onStop = (): void => {
      this.#onStop();
      this.drop();
      source.onStop?.();
    };
    const lease = acquireLease({ holder: "external", label, transient, onStop });
    if (!lease) throw busyLeaseError(currentLease() ?? { holder: "external", label });
    this.#own = lease;
    return lease;
  }
}
