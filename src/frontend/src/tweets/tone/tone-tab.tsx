/*
 * Generates, replaces and discards the tone profile. The result of a run is not kept here: the
 * errand names `TWEET_DRAFTS` as what it changes, and the profile arrives from the parent as
 * `record`. That prop alone decides between the card and the empty state, while the notice above
 * them holds the last error that the errand told. Both actions also touch the setting
 * `useToneProfile`, which belongs to the drafts' profile and not to the tone profile.
 */
import { AudioLines } from 'lucide-react';
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { EmptyState } from '#lib/ui/states.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { confirm } from '#lib/window/confirm.js';
import { showToast } from '#lib/window/toast.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { ToneProfileAnswer, ToneProfileRecord } from '#shared/writing/tweet-drafts.js';
import { TWEET_DRAFTS, type TweetsProfileEditor } from '../use-tweets-profile.js';
import { ToneProfile } from './tone-profile.js';

const PATH = `${TWEET_DRAFTS}/tone-profile`;

type ToneTabProps = {
  record: ToneProfileRecord | null;
  /**
   * Just enough to see whether the tone profile is in use and to change that at once.
   */
  editor: Pick<TweetsProfileEditor, 'saved' | 'saveNow'>;
};

export function ToneTab({ record, editor }: ToneTabProps) {
  const [error, setError] = useState<string | null>(null);
  const analysis = useErrand<ToneProfileAnswer>('tone-profile', {
    path: `${PATH}/generate`,
    failure: {
      otherwise: 'Generate failed (HTTP {status})',
      elsewhere: 'The tone of your tweets was not described',
    },
    tell: setError,
    changes: [TWEET_DRAFTS],
    onDone({ toneProfile }) {
      // Sends a change only where a loaded profile has the use switched off; while `saved` is
      // null, nothing is sent. It is not awaited, so the toast does not depend on this save.
      if (editor.saved && !editor.saved.useToneProfile) void editor.saveNow({ useToneProfile: true });
      // The answer may come without a profile, and the toast then has a question mark for the
      // number.
      showToast(`Tone profile generated from ${toneProfile?.sampleSize ?? '?'} tweets`);
    },
  });
  const isGenerating = analysis.isRunning;

  const discardToneProfile = async () => {
    const isDiscarded = await confirm({
      title: 'Discard the current tone profile?',
      message:
        'You can regenerate it later from your ingested tweets. The Use Tone Profile toggle will turn off until you do.',
      confirmLabel: 'Discard',
      isDestructive: true,
      work: async () => {
        // Has to be finished before the reload, which could otherwise still fetch the profile that
        // is being deleted. If it fails, the reload is not reached.
        await sendJson('DELETE', PATH);
        // With it, the server has switched its use off.
        await reloadAnswers(TWEET_DRAFTS);
      },
    });
    if (isDiscarded) showToast('Tone profile discarded');
  };

  // Shared by the card and the empty state, so that a run looks the same in both and can be
  // stopped from either. The label is seen only while nothing runs.
  const generate = (label: string) => (
    <div className="flex gap-2">
      <StopButton errand={analysis} size="normal" />
      <Button isBusy={isGenerating} onClick={() => void analysis.start()}>
        {isGenerating ? 'Reading your tweets…' : label}
      </Button>
    </div>
  );

  return (
    <div className="flex flex-col gap-4">
      {error && <Notice tone="bad">{error}</Notice>}
      {record ? (
        <ToneProfile record={record}>
          {generate('Generate anew')}
          <Button look="quiet" disabled={isGenerating} onClick={discardToneProfile}>
            Discard
          </Button>
        </ToneProfile>
      ) : (
        <EmptyState
          icon={<AudioLines />}
          title="No tone profile yet."
          hint="A model reads your own imported tweets, at least 20, and describes how you write. Drafts can then follow it."
          action={generate('Generate tone profile')}
        />
      )}
    </div>
  );
}
