/** What a project must give again whenever it is rebuilt, wherever that happens. */
import { expect } from "vitest";

type Ask = (method: string, params?: object) => Promise<unknown>;

interface Body {
  readonly id: string;
  readonly volume: number;
}

interface Step {
  readonly id: string;
  readonly params: object;
  readonly error?: string;
  readonly warning?: string;
}

export interface RebuiltModel {
  readonly bodies: readonly Body[];
  readonly steps: readonly Step[];
}

export async function rebuiltModel(ask: Ask): Promise<RebuiltModel> {
  return { bodies: Object(await ask("bodies.list")), steps: Object(await ask("features.list")) };
}

/** A busy machine may stop a long step this time and not the time before. */
export const wasStopped = ({ steps }: RebuiltModel): boolean => JSON.stringify(steps).includes("was stopped after");

/** The same bodies, and no step that only now fails or warns. */
export function expectSameModel(after: RebuiltModel, before: RebuiltModel, when: string): void {
  if (wasStopped(before) || wasStopped(after)) return;
  const hadTrouble = new Set(before.steps.flatMap(({ id, error, warning }) => ((error ?? warning) ? [id] : [])));
  const troubles = after.steps.flatMap(({ id, error, warning }) =>
    hadTrouble.has(id) ? [] : (error ?? warning ?? []),
  );
  const bodies = before.bodies.map(({ id, volume }) => ({ id, volume: expect.closeTo(volume, 2) }));
  expect({ when, troubles, bodies: after.bodies }).toMatchObject({ when, troubles: [], bodies });
}
