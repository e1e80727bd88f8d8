/*
 * Reads the routing report and offers the changes to it, each run as an attempt that posts JSON
 * and then loads the report again. Switching to cloud without recorded consent opens a question
 * first; `asked` keeps what led to it, so that the yes can either record consent alone or go on to
 * the mode. Errors of changing and of loading come out as one `error`, where the change's has
 * precedence.
 */
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import type { RoutingAnswer, RoutingMode } from '#shared/models/routing.js';

const CONSENT_PATH = '/api/settings/background-cloud-consent';

export type ProcessingDial = ReturnType<typeof useProcessingDial>;

/** Where background work runs, and what the user can change of it. */
export function useProcessingDial() {
  const { data: report, error: loadError, reload } = useAnswer<RoutingAnswer>('/api/model-policy/routing');
  const [changeError, setChangeError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setChangeError);
  const [asked, setAsked] = useState<'switch' | 'allow' | null>(null);

  async function change(request: string, path: string, body: object): Promise<void> {
    await sendJson('POST', path, body).catch(failWith({ otherwise: `${request} returned {status}` }));
    await reload();
  }

  const applyMode = (mode: RoutingMode) => change('mode', '/api/model-policy/mode', { mode });

  return {
    report,
    error: changeError ?? loadError,
    switchingTo: (['local', 'hybrid', 'cloud'] as const).find(isRunning) ?? null,
    /** What the user's yes to paid work would do. */
    asked,
    askToAllow: () => setAsked('allow'),
    /** Nothing that costs money starts before the user has agreed to it. */
    async switchMode(mode: RoutingMode) {
      // A report that has not loaded counts as no consent, so the question comes up then too.
      // 'local' and 'hybrid' go straight to the attempt.
      if (mode === 'cloud' && !report?.backgroundCloudConsent) setAsked('switch');
      else await attempt({ otherwise: 'Could not change the mode' }, () => applyMode(mode), mode);
    },
    cancelConsent: () => setAsked(null),
    // Runs under the key 'cloud', as does the switch itself, so `switchingTo` reads 'cloud' while
    // consent is being recorded, even where only consent was asked for.
    allowCloud: () =>
      attempt(
        { otherwise: 'Could not record the opt-in' },
        async () => {
          await change('consent', CONSENT_PATH, { enabled: true });
          setAsked(null);
          // `asked` is still the value from the render that made this function, so the reset just
          // above does not change it. With 'switch' the mode follows; with 'allow' it stays.
          // Consent goes first, so a failure that throws there leaves the question open and the
          // mode untouched.
          if (asked === 'switch') await applyMode('cloud');
        },
        'cloud',
      ),
    // `finally` loads the report again whether the post succeeds or fails.
    revokeCloud: () =>
      attempt(
        { otherwise: 'Could not turn that off' },
        () => sendJson('POST', CONSENT_PATH, { enabled: false }).finally(reload),
        'revoke',
      ),
    assign: (key: string, model: string) =>
      attempt(
        { otherwise: 'Could not assign that model' },
        () => change('assign', '/api/model-policy/function', { key, model }),
        `${key} ${model}`,
      ),
    setDefault: (model: { localModel: string } | { cloudModel: string }) =>
      attempt(
        { otherwise: 'Could not set that default' },
        () => change('defaults', '/api/model-policy/defaults', model),
        Object.values(model).join(),
      ),
  };
}
