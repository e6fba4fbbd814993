import {
  cloneElement,
  isValidElement,
  useId,
  useRef,
  useState,
  type FocusEvent,
  type PointerEvent,
  type ReactNode,
  type RefObject,
} from "react";

import { classNames } from "../class-names.ts";
import { useTimer } from "../use-timer.ts";

import { anchorRect, useFollowAnchor } from "./follow-anchor.ts";
import { OverlayLayer } from "./overlay-layer.tsx";
import { SIDES, type Side } from "./placement.ts";

import "./tooltip.css";

interface TooltipProps {
  /** Without any there is no tooltip. */
  readonly content: ReactNode;
  readonly children: ReactNode;
  readonly delay?: number;
  readonly open?: boolean;
  /** By default the `data-tooltip-side` of the nearest container that has one, else below. */
  readonly side?: Side;
  /** Also for a disabled child, whose reason it then gives. */
  readonly describeDisabled?: boolean;
  /** For a child that is given the focus unasked: its tooltip would stand there from the start. */
  readonly pointerOnly?: boolean;
  readonly anchorClassName?: string;
  /** The wrapper takes no box of its own. */
  readonly contents?: boolean;
}

interface Described {
  readonly disabled?: boolean;
  readonly "aria-describedby"?: string;
}

export function Tooltip(props: TooltipProps): ReactNode {
  const { content, children, delay = 500, open, side, describeDisabled = false, anchorClassName, contents } = props;
  const id = useId();
  const wrapper = useRef<HTMLSpanElement>(null);
  const [openSide, setOpenSide] = useState<Side | null>(null);
  const timer = useTimer();
  if (!isValidElement<Described>(children)) return children;

  // The wrapper stays without a tooltip too: the child would lose its focus and state if it came and went.
  const isWanted = Boolean(content) && (describeDisabled || !children.props.disabled);
  const openLater = (): void => timer.start(() => setOpenSide(inheritedSide(wrapper.current)), delay);
  const close = (): void => {
    timer.cancel();
    setOpenSide(null);
  };
  return (
    <span
      ref={wrapper}
      className={classNames("ov-tooltip-anchor", anchorClassName)}
      data-contents={contents || undefined}
      onPointerEnter={({ pointerType }: PointerEvent) => isWanted && pointerType === "mouse" && openLater()}
      onFocus={({ target }: FocusEvent) =>
        isWanted && !props.pointerOnly && target.matches(":focus-visible") && openLater()
      }
      onPointerLeave={close}
      onPointerDownCapture={close}
      onBlur={close}
    >
      {isWanted
        ? cloneElement(children, { "aria-describedby": classNames(children.props["aria-describedby"], id) })
        : children}
      {isWanted && (
        <span id={id} role="tooltip" hidden>
          {content}
        </span>
      )}
      {isWanted && (open ?? openSide !== null) && (
        <FloatingTip id={id} wrapper={wrapper} side={side ?? openSide ?? "bottom"}>
          {content}
        </FloatingTip>
      )}
    </span>
  );
}

function inheritedSide(element: Element | null): Side {
  const asked = element?.closest("[data-tooltip-side]")?.getAttribute("data-tooltip-side");
  return SIDES.find((side) => side === asked) ?? "bottom";
}

interface FloatingTipProps {
  readonly id: string;
  readonly wrapper: RefObject<HTMLElement | null>;
  readonly side: Side;
  readonly children: ReactNode;
}

function FloatingTip({ id, wrapper, side, children }: FloatingTipProps): ReactNode {
  const tip = useRef<HTMLDivElement>(null);
  // One that is open from the start is placed before the wrapper's ref is set.
  const child = (): Element | null | undefined =>
    (wrapper.current ?? document.getElementById(id)?.parentElement)?.firstElementChild;
  useFollowAnchor(tip, { anchor: () => anchorRect(child()), side, align: "center", gap: 6 });
  return (
    <OverlayLayer>
      <div ref={tip} className="ov-popup ov-tooltip" aria-hidden data-floating="" data-tooltip-for={id}>
        {children}
      </div>
    </OverlayLayer>
  );
}
