import { randomUUID } from "node:crypto";

/** Questions that other programs put to the window. */
export interface WindowRequests<Answer> {
  /** `send` hands the question to the window, under an id. Null when no answer comes in time. */
  ask(send: (id: string) => Promise<void>): Promise<Answer | null>;
  /** Ignores ids that nobody waits for. */
  answer(id: unknown, answer: Answer): void;
  /** Has nobody wait any longer. */
  answerAll(answer: Answer): void;
}

export function createWindowRequests<Answer>(longestWaitMs: number): WindowRequests<Answer> {
  const waiting = new Map<unknown, (answer: Answer) => void>();
  return {
    async ask(send) {
      const id = randomUUID();
      let timer: NodeJS.Timeout | undefined;
      const answered = new Promise<Answer | null>((resolve) => {
        waiting.set(id, resolve);
        timer = setTimeout(resolve, longestWaitMs, null);
      });
      try {
        // A window that hangs may never have taken the question.
        return await Promise.race([answered, send(id).then(() => answered)]);
      } finally {
        waiting.delete(id);
        clearTimeout(timer);
      }
    },
    answer: (id, answer) => waiting.get(id)?.(answer),
    answerAll(answer) {
      for (const resolve of waiting.values()) resolve(answer);
    },
  };
}
