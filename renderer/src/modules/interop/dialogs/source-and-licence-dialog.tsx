/*
 * Edits the title, author, source and licence recorded for one target in the store. The outer
 * component mounts a form while a target is set; the form copies the recorded provenance into
 * local texts, and nothing reaches the document before Save or Clear. Both go through `apply`,
 * which closes the dialog on success and shows a callout when the change is refused.
 */
import { useId, useRef, useState, type ReactNode } from "react";

import { licenceToSpdx } from "#foundation/model/provenance/licence.ts";
import {
  buildProvenance,
  isHttpUrl,
  mergeCatalogProvenance,
  type Provenance,
} from "#foundation/model/provenance/provenance.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { LabelledField, TextField } from "#interface/kit/fields/field.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { TOOL_IS_ACTIVE } from "#store/tools/active-tool.ts";
import { useSelected } from "#store/use-selected.ts";

import { interopStore, type ProvenanceTarget } from "../interop-store.ts";
import { setSourceProvenance, sourceOf } from "../source-and-licence/sources.ts";

/**
 * The keys do three jobs: they read the former provenance, index the typed texts and complete the
 * input ids. The first entry receives the focus.
 */
const FIELDS = [
  { key: "title", label: "Title", placeholder: "Name of the original model" },
  { key: "author", label: "Author", placeholder: "Designer as stated on the source" },
  { key: "sourceUrl", label: "Source", placeholder: "https://…" },
  { key: "license", label: "Licence", placeholder: "e.g. CC BY 4.0" },
] as const;

/**
 * Without a target the form unmounts, and text that wasn't saved goes with it.
 */
const close = (): void => interopStore.setState({ provenanceTarget: null });

export function SourceAndLicenceDialog(): ReactNode {
  const target = useSelected(interopStore, (state) => state.provenanceTarget);
  // The form's initial state is read once per mount, so another target needs another key.
  // Serialising compares by content: an equal target in a new object keeps what was typed.
  return target && <SourceForm key={JSON.stringify(target)} target={target} />;
}

function SourceForm({ target }: { readonly target: ProvenanceTarget }): ReactNode {
  // Read once, so `save` compares with the provenance that the form was opened with.
  const [{ name, provenance: former }] = useState(() => sourceOf(target, documentStore.getState()));
  const [texts, setTexts] = useState(() => Object.fromEntries(FIELDS.map(({ key }) => [key, former?.[key] ?? ""])));
  const [isRefused, setRefused] = useState(false);
  const formId = useId();
  const firstField = useRef<HTMLInputElement>(null);
  const { sourceUrl = "", license = "" } = texts;
  // A blank source is allowed; only other text that isn't an http or https address blocks Save.
  const isSourceInvalid = sourceUrl.trim() !== "" && !isHttpUrl(sourceUrl);
  // Serves the hint below the fields only: `save` passes on the licence as typed.
  const spdx = licenceToSpdx(license);
  const recognised = spdx === undefined ? "" : `Recognised as ${spdx}.`;

  // Without an argument this clears the provenance. On refusal the form stays open with its texts,
  // so the user can try again.
  const apply = (provenance?: Provenance): void =>
    setSourceProvenance(target, provenance) ? close() : setRefused(true);
  const save = (): void => {
    // A missing former value counts as empty, and spaces around the typed text are ignored: " Gear
    // " equals a former "Gear". Closing without a write then keeps the former record from being
    // rebuilt with "user" as its origin.
    const isUnchanged = FIELDS.every(({ key }) => texts[key]?.trim() === (former?.[key] ?? ""));
    if (isUnchanged) close();
    else apply(mergeCatalogProvenance(buildProvenance(texts, "user"), former));
  };

  // The actions are handed to the dialog outside the form element, so Save reaches the form
  // through its id.
  const actions = (
    <>
      {former && (
        <Button variant="quiet" onClick={() => apply()}>
          Clear
        </Button>
      )}
      <Button variant="quiet" onClick={close}>
        Cancel
      </Button>
      <Button variant="primary" type="submit" form={formId} disabled={isSourceInvalid}>
        Save
      </Button>
    </>
  );
  return (
    <ModalDialog
      open
      title={`Source and Licence: ${name}`}
      onClose={close}
      actions={actions}
      initialFocusRef={firstField}
    >
      <form
        id={formId}
        className="kor-import-form"
        onSubmit={(event) => {
          // The browser's own submit would load a page and lose the state of the app.
          event.preventDefault();
          save();
        }}
      >
        {FIELDS.map(({ key, label, placeholder }, index) => (
          <LabelledField key={key} label={label} inputId={formId + key}>
            <TextField
              id={formId + key}
              ref={index === 0 ? firstField : undefined}
              value={texts[key]}
              placeholder={placeholder}
              {...(key === "sourceUrl" && { inputMode: "url", "aria-invalid": isSourceInvalid })}
              onChange={({ target: { value } }) => setTexts({ ...texts, [key]: value })}
            />
          </LabelledField>
        ))}
        <output className={isSourceInvalid ? "ov-error-text" : "ov-hint"}>
          {isSourceInvalid ? "The source must be an http or https address." : recognised}
          {former?.origin === "file" && " Read from the file’s metadata."}
        </output>
        {isRefused && <Callout>{TOOL_IS_ACTIVE}</Callout>}
        <p className="ov-hint">Respecting the licence is your responsibility.</p>
      </form>
    </ModalDialog>
  );
}
