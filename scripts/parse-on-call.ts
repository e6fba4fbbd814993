import { RolldownMagicString } from "rolldown";
import { Visitor } from "rolldown/utils";
import type { Plugin } from "vite";

/**
 * Turns the outermost arrow functions into plain ones, which mean the same there. V8 reads a plain function in full when
 * it is first called, but an arrow function as soon as the file loads, at four times the cost.
 */
export const parseOnCall = (): Plugin => ({
  name: "parse-on-call",
  renderChunk(code) {
    const text = new RolldownMagicString(code);
    let depth = 0;
    const enter = (): void => void (depth += 1);
    const leave = (): void => void (depth -= 1);
    new Visitor({
      FunctionDeclaration: enter,
      "FunctionDeclaration:exit": leave,
      FunctionExpression: enter,
      "FunctionExpression:exit": leave,
      ClassBody: enter,
      "ClassBody:exit": leave,
      ArrowFunctionExpression({ start, end, async, expression, body }) {
        if (depth === 0) {
          text.appendLeft(async ? start + "async".length : start, " function");
          const arrow = code.lastIndexOf("=>", body.start);
          text.update(arrow, arrow + "=>".length, expression ? "{ return (" : "");
          if (expression) text.appendRight(end, "); }");
        }
        enter();
      },
      "ArrowFunctionExpression:exit": leave,
    }).visit(this.parse(code));
    return { code: text.toString(), map: text.generateMap({ hires: true }) };
  },
});
