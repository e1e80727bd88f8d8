import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { attempt } from '#lib/server/use-attempts.js';
import type { OpenQuestion } from '#lib/window/confirm.js';
import { useTopic } from '#lib/window/window-topics.js';
import type { ConsentAnswer, OpenConsentQuestion } from '#shared/jobs/consent.js';

/** What a model may do only with the user's yes. It stands in every window until one of them answers. */
export function useConsentQuestion(): OpenQuestion | null {
  const [open, setOpen] = useState<OpenConsentQuestion[]>([]);
  useTopic('consent-questions', { onEvent: setOpen, onBreak: () => setOpen([]) });
  const [first] = open;
  if (!first) return null;
  const send = (answer: ConsentAnswer) => sendJson('POST', `/api/consent/${first.id}`, answer);
  const { lastingFor = [] } = first;
  return {
    ...first,
    message: `A model asks for this, and waits for your answer.\n\n${first.message}`,
    cancelLabel: 'No',
    mustAnswer: true,
    comesUnasked: true,
    ...(lastingFor.length > 0 && {
      addition: `Allow ${new Intl.ListFormat('en').format(lastingFor)} for the rest of this conversation`,
    }),
    work: (isLasting) => send({ isGranted: true, isLasting }),
    answer: (isGranted) =>
      void (isGranted || attempt('Your no was not sent', () => send({ isGranted: false }))),
  };
}
