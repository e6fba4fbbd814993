/*
 * Shows assembly problems as warning callouts, one for each distinct message.
 */
import type { ReactNode } from "react";

import type { JointTreeProblem } from "#foundation/model/assembly/kinematics/validate-joint-tree.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";

export const WarningNote = ({ children }: { readonly children: ReactNode }): ReactNode => (
  <div className={rightStackClasses.stack} data-tight="">
    <Callout tone="warning">{children}</Callout>
  </div>
);

/**
 * Several problems can share a text. The set keeps the first of each in its order, which also
 * makes the message a unique React key.
 */
export const ProblemNotes = ({ problems }: { readonly problems: readonly JointTreeProblem[] }): ReactNode =>
  [...new Set(problems.map(({ message }) => message))].map((message) => (
    <WarningNote key={message}>{message}</WarningNote>
  ));
