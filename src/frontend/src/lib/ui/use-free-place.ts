import { type RefObject, useLayoutEffect, useState } from 'react';

/** Where messages can stand within their frame, the usual place first. */
const PLACES = ['right', 'middle', 'left', 'top'] as const;
type Place = (typeof PLACES)[number];
type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;

const CONTROLS =
  ':is(button, input, select, textarea):not(:disabled), a[href], [contenteditable=true], [role=row], [role=treeitem], [role^=menuitem]';
/** To see what one writes is worth more than a few buttons. */
const WRITING_WORTH = 4;
/** The screen may scroll, or have more to show. */
const LOOK_EVERY_MS = 500;

/**
 * Finds the place at which messages cover nothing that the user may be about to press, or as little as possible. They
 * leave it only for a better one, and never while the pointer is on one of their buttons.
 */
export function useFreePlace(messages: RefObject<HTMLElement | null>, isShown: boolean): Place {
  const [place, setPlace] = useState<Place>('right');
  useLayoutEffect(() => {
    if (!isShown) return;
    const look = () => {
      const list = messages.current;
      if (list && !list.querySelector('button:hover')) setPlace((now) => findFreePlace(list, now));
    };
    look();
    const timer = setInterval(look, LOOK_EVERY_MS);
    return () => {
      clearInterval(timer);
      setPlace('right');
    };
  }, [messages, isShown]);
  return place;
}

function findFreePlace(list: HTMLElement, now: Place): Place {
  const controls = Array.from(document.querySelectorAll(CONTROLS), (control) => ({
    control,
    box: control.getBoundingClientRect(),
  }));
  const countCovered = (place: Place) => {
    const room = boxAt(list, place);
    const covered = controls.filter(({ control, box }) => isCovered(control, box, room));
    const isWriting = covered.some(({ control }) => control === document.activeElement);
    return covered.length + (isWriting ? WRITING_WORTH : 0);
  };
  let best = { place: now, covered: countCovered(now) };
  for (const place of PLACES) {
    if (best.covered === 0) break;
    const covered = countCovered(place);
    if (covered < best.covered) best = { place, covered };
  }
  return best.place;

  function isCovered(control: Element, box: Box, room: Box): boolean {
    const left = Math.max(box.left, room.left);
    const right = Math.min(box.right, room.right);
    const top = Math.max(box.top, room.top);
    const bottom = Math.min(box.bottom, room.bottom);
    if (left >= right || top >= bottom || list.contains(control)) return false;
    // What lies under something else is out of reach anyway. Such a look takes long, so there is one for each control at most.
    const at = document.elementsFromPoint((left + right) / 2, (top + bottom) / 2);
    return control.contains(at.find((element) => !list.contains(element)) ?? null);
  }
}

function boxAt(list: HTMLElement, place: Place): Box {
  const { width, height } = list.getBoundingClientRect();
  const frame = list.parentElement!.getBoundingClientRect();
  const room = frame.width - width;
  const left = frame.left + { right: room, middle: room / 2, left: 0, top: room / 2 }[place];
  const top = place === 'top' ? frame.top : frame.bottom - height;
  return { left, top, right: left + width, bottom: top + height };
}
