import { useState } from 'react';
import type { IkigaiAnswer, IkigaiEdit, IkigaiRequest } from '../../../shared/ikigai.js';
import type { CloudProvider } from '../../../shared/models/catalog.js';
import { errorMessage } from '../../../shared/unknown-values.js';
import { sendJson } from '../lib/api.js';
import { setAnswer, useAnswer } from '../lib/use-answer.js';

const PATH = '/api/ikigai';

export type EditIkigai = (edit: IkigaiEdit) => Promise<boolean>;

/** The stored ikigai. It changes here only once the server has stored the change. */
export function useIkigai() {
  const { data, error: loadError, isLoading, reload } = useAnswer<IkigaiAnswer>(PATH);
  const [isDrawing, setIsDrawing] = useState(false);
  const [error, setError] = useState<string | null>(null);

  /** Answers whether it was done, so that what was typed for it can stay where it was not. */
  async function request(path: string, body: IkigaiRequest | IkigaiEdit, failure: string): Promise<boolean> {
    try {
      const { doc } = await sendJson<IkigaiAnswer>('POST', path, body);
      setAnswer<IkigaiAnswer>(PATH, () => ({ doc }));
      return true;
    } catch (error) {
      setError(errorMessage(error) || failure);
      return false;
    }
  }

  async function draw(provider: CloudProvider): Promise<boolean> {
    setIsDrawing(true);
    setError(null);
    const isDrawn = await request(`${PATH}/generate`, { provider }, 'Generation failed');
    setIsDrawing(false);
    return isDrawn;
  }

  const edit: EditIkigai = (change) => request(`${PATH}/update`, change, 'Update failed');

  return { ikigai: data?.doc ?? null, loadError, isLoading, reload, isDrawing, error, draw, edit };
}
