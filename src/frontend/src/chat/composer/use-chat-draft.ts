import { useEffect, useState } from 'react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { useCanvas } from '../../canvas/controller/canvas-context.js';
import { keepDraft, readDraft, readGivenText, readTextBox } from '../../canvas/graph/kept-drafts.js';

type Place = {
  /** The node that the message will be sent from; none while an answer arrives. */
  input: CanvasNode | null;
  lastInput: CanvasNode | null;
};

/**
 * What the user is writing. It stands in the text box of the input node on the canvas as well; until there is such a
 * node, it waits behind the message before it.
 */
export function useChatDraft({ input, lastInput }: Place) {
  const { graphId } = useCanvas();
  const waitingPlace = placeAfter(lastInput);
  // A message that failed comes back into its text box, and what was written meanwhile behind it.
  const ownPlace = placeAfter(input);
  const place = input?.id ?? waitingPlace;
  const given = input ? readGivenText(input) : '';
  const [shown, setShown] = useState(() => ({ place, given, text: collect() }));

  let { text } = shown;
  const isSent = place === `${shown.place}/next`;
  if (place !== shown.place) text = isSent ? text : collect();
  else if (given !== shown.given && (!text || text === shown.given)) text = given;
  if (place !== shown.place || given !== shown.given) setShown({ place, given, text });

  useEffect(() => {
    for (const waiting of [waitingPlace, ownPlace]) if (waiting !== place) keepDraft(graphId, waiting, '');
    keepDraft(graphId, place, text === given ? '' : text);
  }, [graphId, place, waitingPlace, ownPlace, text, given]);

  function collect(): string {
    const waiting = [...new Set([ownPlace, waitingPlace])].map((waitingPlace) =>
      readDraft(graphId, waitingPlace),
    );
    return [input && readTextBox(graphId, input), ...waiting].filter(Boolean).join('\n\n');
  }

  return {
    draft: text,
    setDraft: (text: string) => setShown({ place, given, text }),
    /** When something is sent from a node, what else was written goes on to the next one. */
    keepForNext(inputNodeId: string, text: string) {
      for (const sent of [place, inputNodeId]) keepDraft(graphId, sent, '');
      keepDraft(graphId, placeAfter({ id: inputNodeId }), text);
      setShown({ place, given, text });
    },
  };
}

/** Where a draft waits behind a message, by the name that `kept-drafts.ts` has for it. */
export function placeAfter(input: { id: string } | null): string {
  return `${input?.id ?? ''}/next`;
}
