import { useState } from 'react';
import type { IkigaiAnswer, IkigaiEdit, IkigaiRequest } from '../../../shared/ikigai.js';
import type { CloudProvider } from '../../../shared/models/catalog.js';
import { sendJson } from '../lib/api.js';
import { setAnswer, useAnswer } from '../lib/use-answer.js';
import { useAttempts } from '../lib/use-attempts.js';

const PATH = '/api/ikigai';

export type EditIkigai = (edit: IkigaiEdit) => Promise<boolean>;

/** The stored ikigai. It changes here only once the server has stored the change. */
export function useIkigai() {
  const { data, error: loadError, isLoading, reload } = useAnswer<IkigaiAnswer>(PATH);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);

  /** Answers whether it was done, so that what was typed for it can stay where it was not. */
  const request = (otherwise: string, path: string, body: IkigaiRequest | IkigaiEdit, name: string) =>
    attempt(
      { otherwise },
      async () => {
        const { doc } = await sendJson<IkigaiAnswer>('POST', path, body);
        setAnswer<IkigaiAnswer>(PATH, () => ({ doc }));
      },
      name,
    );

  const draw = (provider: CloudProvider) =>
    request('Generation failed ({status})', `${PATH}/generate`, { provider }, 'draw');

  const edit: EditIkigai = (change) =>
    request('Update failed', `${PATH}/update`, change, JSON.stringify(change));

  return {
    ikigai: data?.doc ?? null,
    loadError,
    isLoading,
    reload,
    isDrawing: isRunning('draw'),
    error,
    draw,
    edit,
  };
}
