import { expect, test } from "vitest";

import { measure } from "#test/support/bench/measure.ts";

import { evaluateParameters } from "./evaluate.ts";
import type { Parameter } from "./parameter.ts";

test("1,000 parameters that depend on one another", () => {
  const parameters = Array.from({ length: 1000 }, (_, i): Parameter => {
    const parameter = { id: `param-${i}`, name: `width_${i}`, unit: "mm", value: 1 } as const;
    return i === 0 ? parameter : { ...parameter, expression: `max(width_${i - 1}, width_${i >> 1}) + 1.5 mm` };
  });
  const reversed = parameters.toReversed();
  expect(evaluateParameters(reversed)).toMatchObject({ ok: true });

  // Copies, since the result is remembered with the list.
  expect(measure(() => evaluateParameters([...parameters]), 51).median).toBeLessThan(5);
  expect(measure(() => evaluateParameters([...reversed]), 51).median).toBeLessThan(5);
});
