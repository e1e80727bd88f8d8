import { type RefObject, useLayoutEffect, useState } from 'react';

/** Where messages can stand within their frame, the usual place first. */
const PLACES = ['right', 'middle', 'left', 'top'] as const;
type Place = (typeof PLACES)[number];

const CONTROLS =
  ':is(button, input, select, textarea):not(:disabled), a[href], [contenteditable=true], [role=row], [role=treeitem], [role^=menuitem]';
/** No control is smaller. */
const STEP = 20;
/** The screen may scroll, or have more to show. */
const LOOK_EVERY_MS = 500;

/**
 * Finds the place at which messages cover nothing that the user may be about to press, or as little as possible. They
 * leave it only for a better one, and never while the pointer is on them.
 */
export function useFreePlace(messages: RefObject<HTMLElement | null>, isShown: boolean): Place {
  const [place, setPlace] = useState<Place>('right');
  useLayoutEffect(() => {
    if (!isShown) return;
    const look = () => {
      const list = messages.current;
      if (list && !list.matches(':hover')) setPlace((now) => findFreePlace(list, now));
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
  let best = { place: now, covered: countCovered(list, now) };
  for (const place of PLACES) {
    if (best.covered === 0) break;
    const covered = countCovered(list, place);
    if (covered < best.covered) best = { place, covered };
  }
  return best.place;
}

function countCovered(list: HTMLElement, place: Place): number {
  const { width, height } = list.getBoundingClientRect();
  const frame = list.parentElement!.getBoundingClientRect();
  const room = frame.width - width;
  const left = frame.left + { right: room, middle: room / 2, left: 0, top: room / 2 }[place];
  const top = place === 'top' ? frame.top : frame.bottom - height;
  const covered = new Set<Element>();
  for (let x = left; x <= left + width; x += STEP) {
    for (let y = top; y <= top + height; y += STEP) {
      const below = document.elementsFromPoint(x, y).find((element) => !list.contains(element));
      const control = below?.closest(CONTROLS);
      if (control) covered.add(control);
    }
  }
  return covered.size;
}
