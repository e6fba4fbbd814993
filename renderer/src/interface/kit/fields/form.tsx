import { useId, type ReactNode } from "react";

import "./form.css";

interface FormSectionProps {
  readonly title?: string;
  readonly children: ReactNode;
}

/** Controls that belong together, in a popover or a dialog; a hairline parts it from the section before. */
export function FormSection({ title, children }: FormSectionProps): ReactNode {
  const id = useId();
  return (
    <div className="ov-form-section" role="group" aria-labelledby={title === undefined ? undefined : id}>
      {title !== undefined && <h3 id={id}>{title}</h3>}
      {children}
    </div>
  );
}

interface FormRowProps {
  readonly label: ReactNode;
  readonly hint?: ReactNode;
  /** The control, which has its own accessible name. */
  readonly children: ReactNode;
}

/** A label with its hint at the left, a control at the right; where it is narrow, one under the other. */
export const FormRow = ({ label, hint, children }: FormRowProps): ReactNode => (
  <div className="ov-form-row">
    <div>
      {label}
      {Boolean(hint) && <p className="ov-hint">{hint}</p>}
    </div>
    <div>{children}</div>
  </div>
);
