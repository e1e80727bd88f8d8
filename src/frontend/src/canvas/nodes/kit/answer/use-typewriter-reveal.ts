import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { cutText } from '#shared/texts/cut-text.js';
import { takeRevealTurn } from './reveal-queue.js';

const TYPEWRITER_START_DELAY_MS = 150;
const TYPEWRITER_MAX_AGE_MS = 30_000;
const STEPS_PER_SECOND = 60;

/** By their times, or by their texts where they have none: answers that the user has seen and left. */
const leftAnswers = new Set<string>();

/**
 * The part of a text that has been typed out so far. Only fresh answers are typed, one at a time on the whole page, and
 * only the first time; all others show at once.
 */
export function useTypewriterReveal(
  text: string,
  enabled: boolean,
  timestamp?: string,
  charsPerSecond = 300,
): string {
  /** Null when nothing is left to reveal. */
  const [length, setLength] = useState(() =>
    enabled && isFresh(timestamp) && !leftAnswers.has(timestamp ?? text) ? 0 : null,
  );
  const isRevealing = enabled && length !== null;
  const shown = useRef(0);
  const latestText = useRef(text);
  const latestKey = useRef('');
  useLayoutEffect(() => {
    latestText.current = text;
    latestKey.current = timestamp ?? text;
  });
  useEffect(
    () => () => {
      leftAnswers.add(latestKey.current);
    },
    [],
  );

  useEffect(() => {
    if (!isRevealing) {
      setLength(null);
      return;
    }
    const step = Math.max(1, Math.round(charsPerSecond / STEPS_PER_SECOND));
    let timer: number | undefined;
    let stop = () => {};
    let isStopped = false;

    function showMore(): void {
      const end = latestText.current.length;
      // A page that nobody sees gets few steps, and its answer would still be typing when the user comes back.
      shown.current = document.hidden ? end : Math.min(shown.current + step, end);
      const isDone = shown.current === end;
      setLength(isDone ? null : shown.current);
      if (isDone) stop();
    }

    void takeRevealTurn().then((endTurn) => {
      stop = () => {
        clearInterval(timer);
        endTurn();
      };
      if (isStopped) return endTurn();
      timer = window.setTimeout(() => {
        timer = window.setInterval(showMore, Math.round(1000 / STEPS_PER_SECOND));
      }, TYPEWRITER_START_DELAY_MS);
    });
    return () => {
      isStopped = true;
      stop();
    };
  }, [isRevealing, charsPerSecond]);

  return isRevealing ? cutText(text, length) : text;
}

/** Answers without a time count as new, those from the future do not. */
function isFresh(timestamp: string | undefined): boolean {
  if (!timestamp) return true;
  const ageMs = Date.now() - new Date(timestamp).getTime();
  return ageMs >= 0 && ageMs < TYPEWRITER_MAX_AGE_MS;
}
