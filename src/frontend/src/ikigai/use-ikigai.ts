import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { setAnswer, useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { offerUndo } from '#lib/window/offer-undo.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { IkigaiAnswer, IkigaiEdit } from '#shared/profile/ikigai.js';

const PATH = '/api/ikigai';

export type EditIkigai = (edit: IkigaiEdit) => Promise<boolean>;

/** The stored ikigai. It changes here only once the server has stored the change. */
export function useIkigai() {
  const { data, error: loadError, isLoading, reload } = useAnswer<IkigaiAnswer>(PATH);
  const [error, setError] = useState<string | null>(null);
  const { attempt } = useAttempts(setError);
  const drawing = useErrand<IkigaiAnswer>('ikigai', {
    path: `${PATH}/generate`,
    failure: { otherwise: 'Generation failed ({status})', elsewhere: 'Your ikigai was not drawn' },
    tell: setError,
    changes: [PATH],
    onDone({ doc }) {
      if (!doc || doc.version < 2) return;
      offerUndo('Your ikigai is drawn anew.', () => edit({ op: 'undo-drawing' }), {
        label: 'Take back',
        type: 'success',
      });
    },
  });

  /** Answers whether it was done, so that what was typed for it can stay where it was not. */
  const edit: EditIkigai = (change) =>
    attempt(
      { otherwise: 'Update failed' },
      async () => {
        const { doc } = await sendJson<IkigaiAnswer>('POST', `${PATH}/update`, change);
        setAnswer<IkigaiAnswer>(PATH, () => ({ doc }));
      },
      JSON.stringify(change),
    );

  return { ikigai: data?.doc ?? null, loadError, isLoading, reload, drawing, error, edit };
}
