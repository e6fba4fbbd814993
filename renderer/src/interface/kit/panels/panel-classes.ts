import "../fields/field.css";
import "./panel-classes.css";

/** The look that all panels of the dock share. */
export const rightStackClasses = {
  /** With `data-roomy`, for what is worked in rather than glanced at, it keeps more of its height in a full dock. */
  root: "ov-surface kor-panel",
  header: "kor-panel-header",
  headerSpacer: "ov-spacer",
  /** Scrolls. */
  body: "kor-panel-body",
  /** Stays in place above or below the body: a filter field, a line of buttons; closer with `data-tight`. */
  bar: "kor-panel-bar",
  /** The small heading of a group of rows. */
  section: "kor-panel-section",
  /** Follows `aria-selected` or `data-selected`, `data-dimmed`, `data-drop` (before, after, into) and `--depth`. */
  row: "kor-row",
  rowName: "kor-row-name ov-truncate",
  /** In the place of the name: a name, and a `small` under it. */
  rowLines: "kor-row-name kor-row-lines",
  rowDetail: "kor-row-detail",
  /** A button that shows only while its row is pointed at, selected or has the focus. */
  rowAction: "kor-row-action",
  empty: "kor-panel-empty",
  /** Controls one under the other; closer with `data-tight`. */
  stack: "kor-stack",
  /** Controls side by side; in several lines with `data-wrap`. */
  line: "kor-line",
  /** A field or list in a line that needs only a few characters. */
  narrow: "kor-narrow",
  /** The field of a line that gets the most room; with `data-wrap` a line of its own. */
  wide: "kor-wide",
  /** Three children: a word, a slider, and the field of its value. */
  sliderLine: "kor-slider-line",
  picture: "kor-picture",
  /** A `dl` of short facts. */
  facts: "kor-facts",
  /** Two columns. */
  pairs: "kor-pairs",
  /** Only its last column wraps. */
  table: "kor-table",
  /** A bar of colours, then its labels spread out below it. */
  legend: "kor-legend",
  /** What colours mean: each child begins with an `i` that has one. */
  swatches: "kor-swatches",
} as const;

/** The look of what an opened step of the History shows. */
export const historyCardClasses = {
  /** Around all rows. */
  params: "kor-card-params",
  /** Two children: the label, then the control. Value fields are such rows by themselves. */
  param: "ov-labelled",
  /** A row across both columns. */
  paramFull: "kor-card-full",
  /** Two children: a row, then the button that takes it away. */
  paramRemovable: "kor-card-full kor-card-removable",
  paramNote: "ov-hint",
} as const;
