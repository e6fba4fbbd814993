import { createStore } from "#store/observable.ts";

/** The right of one writer, the assistant or an outside agent, to edit the document while the user only looks on. */
export interface EditLease {
  readonly id: string;
  readonly holder: "assistant" | "external";
  /** The holder's name for people. */
  readonly label: string;
  /** Milliseconds since the epoch. */
  readonly since: number;
  /** The user asked the holder to stop. */
  readonly stopping: boolean;
  /** Taken for a single request. */
  readonly transient?: true;
}

interface LeaseRequest extends Pick<EditLease, "holder" | "label"> {
  readonly transient?: boolean;
  /** Called once, when the user asks the holder to stop. */
  readonly onStop?: () => void;
}

interface LeaseWork {
  readonly onStop: (() => void) | undefined;
  /** How many pieces of the holder's work are running: their edits pass. */
  running: number;
}

export const editLeaseStore = createStore<{ readonly lease: EditLease | null }>(() => ({ lease: null }));

const workByLease = new Map<string, LeaseWork>();
let leaseCount = 0;
/** How deep calls of `runAsLeaseHolder` are nested. */
let holderDepth = 0;

export const currentLease = (): EditLease | null => editLeaseStore.getState().lease;
export const leaseExists = (): boolean => currentLease() !== null;
export const isLeaseHeld = (id: string | undefined): boolean => id !== undefined && currentLease()?.id === id;

/** Answers null while another lease is held: there is no queue. */
export function acquireLease({ holder, label, transient = false, onStop }: LeaseRequest): EditLease | null {
  if (leaseExists()) return null;
  leaseCount += 1;
  const since = Date.now();
  const lease: EditLease = {
    id: `lease-${leaseCount}-${since.toString(36)}`,
    holder,
    label,
    since,
    stopping: false,
    ...(transient ? { transient } : {}),
  };
  workByLease.set(lease.id, { onStop, running: 0 });
  editLeaseStore.setState({ lease });
  return lease;
}

export function releaseLease(id: string): void {
  workByLease.delete(id);
  if (isLeaseHeld(id)) editLeaseStore.setState({ lease: null });
}

/** Asks the holder to end its work; the holder then releases the lease itself. */
export function requestLeaseStop(): void {
  const lease = currentLease();
  if (!lease || lease.stopping) return;
  editLeaseStore.setState({ lease: { ...lease, stopping: true } });
  workByLease.get(lease.id)?.onStop?.();
}

export function beginLeaseWork(id: string): void {
  const work = workByLease.get(id);
  if (work) work.running += 1;
}

export function endLeaseWork(id: string): void {
  const work = workByLease.get(id);
  if (work) work.running = Math.max(0, work.running - 1);
}

/** Lets the edits of the job pass while that lease is held; without an id the job just runs. */
export async function runUnderLease<Result>(
  id: string | undefined,
  job: () => Result | Promise<Result>,
): Promise<Result> {
  if (id === undefined) return job();
  beginLeaseWork(id);
  try {
    return await job();
  } finally {
    endLeaseWork(id);
  }
}

/** Whether edits are refused now: someone holds the lease, and it is not the holder who is at work. */
export function leaseBlocksEdits(): boolean {
  const lease = currentLease();
  return lease !== null && (workByLease.get(lease.id)?.running ?? 0) === 0;
}

/** Runs it as the holder, who sees the commands that are open to it. */
export function runAsLeaseHolder<Result>(run: () => Result): Result {
  holderDepth += 1;
  try {
    return run();
  } finally {
    holderDepth -= 1;
  }
}

export const commandsBlocked = (): boolean => holderDepth === 0 && leaseExists();

/** Why edits are refused; empty without a lease. */
export function leaseBusyMessage(lease: EditLease | null = currentLease()): string {
  if (!lease) return "";
  const name = lease.holder === "assistant" ? "The assistant" : lease.label;
  return `${name} is working on the model. Stop it to edit.`;
}
