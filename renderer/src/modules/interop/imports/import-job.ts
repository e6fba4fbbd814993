import { notify } from "#store/notices.ts";

import { importWorkerClient } from "../import-worker/client.ts";
import { interopStore, type ImportJob } from "../interop-store.ts";

/** The hold of a flow on its job. Once that is cancelled or replaced, nothing here touches the one that is shown. */
export interface RunningJob {
  readonly isCurrent: () => boolean;
  readonly update: (fields: Partial<Omit<ImportJob, "id">>) => void;
  /** Says what Cancel does from now on; at first it stops the import worker. */
  readonly onCancel: (stop: () => void) => void;
  readonly end: () => void;
}

let jobCount = 0;
let stopJob = (): void => {};

export function startJob(title: string, detail: string): RunningJob {
  const id = ++jobCount;
  const { job: former } = interopStore.getState();
  if (former?.stage === "worker") stopJob();
  stopJob = () => importWorkerClient().cancel();
  interopStore.setState({ job: { id, title, detail, fraction: null, stage: "worker" } });

  const isCurrent = (): boolean => interopStore.getState().job?.id === id;
  return {
    isCurrent,
    update: (fields) =>
      interopStore.setState((state) => (state.job?.id === id ? { job: { ...state.job, ...fields } } : state)),
    onCancel(stop) {
      if (isCurrent()) stopJob = stop;
    },
    end() {
      if (isCurrent()) interopStore.setState({ job: null });
    },
  };
}

export function cancelJob(): void {
  if (!interopStore.getState().job) return;
  interopStore.setState({ job: null });
  stopJob();
  notify("Import cancelled; the document is unchanged.");
}
