import { useState } from 'react';
import type { RoutingAnswer, RoutingMode } from '../../../../shared/models/routing.js';
import { sendJson } from '../../lib/api.js';
import { explainFailure } from '../../lib/explain-failure.js';
import { useAnswer } from '../../lib/use-answer.js';

const CONSENT_PATH = '/api/settings/background-cloud-consent';

export type ProcessingDial = ReturnType<typeof useProcessingDial>;

/** Where background work runs, and what the user can change of it. */
export function useProcessingDial() {
  const { data: report, error: loadError, reload } = useAnswer<RoutingAnswer>('/api/model-policy/routing');
  const [changeError, setChangeError] = useState<string | null>(null);
  const [switchingTo, setSwitchingTo] = useState<RoutingMode | null>(null);
  const [isAskingConsent, setIsAskingConsent] = useState(false);

  /** Whether the server has taken the change. */
  async function change(
    path: string,
    body: object,
    { request, otherwise }: { request: string; otherwise: string },
  ): Promise<boolean> {
    setChangeError(null);
    try {
      await sendJson('POST', path, body);
      await reload();
      return true;
    } catch (error) {
      setChangeError(explainFailure(error, `${request} returned {status}`) || otherwise);
      return false;
    }
  }

  async function applyMode(mode: RoutingMode) {
    setSwitchingTo(mode);
    const failure = { request: 'mode', otherwise: 'Could not change the mode' };
    await change('/api/model-policy/mode', { mode }, failure);
    setSwitchingTo(null);
  }

  return {
    report,
    error: changeError ?? loadError,
    switchingTo,
    isAskingConsent,
    /** Nothing that costs money starts before the user has agreed to it. */
    async switchMode(mode: RoutingMode) {
      if (mode === 'cloud' && !report?.backgroundCloudConsent) setIsAskingConsent(true);
      else await applyMode(mode);
    },
    cancelConsent: () => setIsAskingConsent(false),
    async allowCloud() {
      setSwitchingTo('cloud');
      const failure = { request: 'consent', otherwise: 'Could not record the opt-in' };
      const isAllowed = await change(CONSENT_PATH, { enabled: true }, failure);
      if (!isAllowed) {
        setSwitchingTo(null);
        return;
      }
      setIsAskingConsent(false);
      await applyMode('cloud');
    },
    async revokeCloud() {
      setChangeError(null);
      try {
        await sendJson('POST', CONSENT_PATH, { enabled: false });
      } catch {
        setChangeError('Could not turn that off');
      }
      await reload();
    },
    async assign(key: string, model: string) {
      const failure = { request: 'assign', otherwise: 'Could not assign that model' };
      await change('/api/model-policy/function', { key, model }, failure);
    },
    async setDefault(model: { localModel: string } | { cloudModel: string }) {
      const failure = { request: 'defaults', otherwise: 'Could not set that default' };
      await change('/api/model-policy/defaults', model, failure);
    },
  };
}
