/*
 * Shows either the connected X account or the form that connects one, depending on a status that
 * is asked from the server every two seconds. That repeated look is how the page learns of a
 * consent given in the browser, as nothing else tells it. `XAccount` picks the view, and
 * `ConnectedAccount` offers a sync, the nightly import and disconnecting. The import itself runs
 * through `syncXAccount`, so its state comes in from the parent as props.
 */
import { sendJson } from '#lib/server/api.js';
import { explainReason } from '#lib/server/explain-failure.js';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { saveSettings, useSettings } from '#lib/settings/settings.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Notice } from '#lib/ui/notice.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { Switch } from '#lib/ui/switch.js';
import { confirm } from '#lib/window/confirm.js';
import { countOf } from '#lib/words/count-of.js';
import type { TwitterStatus } from '#shared/imports/twitter-import.js';
import { ConnectX } from './connect-x.js';
import { syncXAccount, X_PATH } from './x-imports.js';

const STATUS_PATH = `${X_PATH}/status`;
/**
 * Used only for the highest price in the hint of the switch, and limits nothing here: at a price
 * of 0.005 the hint says $5.00 a night. It has to agree with what the server really reads.
 */
const MAX_PER_NIGHT = 1000;
/** The user agrees in their browser, which tells the server alone. */
const LOOK_AGAIN_MS = 2000;

type XAccountProps = {
  isImporting: boolean;
  /** Another place on the screen tells why the last import has failed. */
  isFailureTold: boolean;
};

export function XAccount({ isImporting, isFailureTold }: XAccountProps) {
  const { data: status, error } = useAnswer<TwitterStatus>(STATUS_PATH, { everyMs: LOOK_AGAIN_MS });
  // An error shows only as long as there is no status at all. With neither of them nothing is
  // rendered, so the form does not flash up for somebody who is already connected.
  if (!status) return error && <Notice tone="bad">{error}</Notice>;
  return status.connected ? (
    <ConnectedAccount account={status} isImporting={isImporting} isFailureTold={isFailureTold} />
  ) : (
    <ConnectX />
  );
}

/**
 * `Extract` keeps only the connected form of the status, so the account's fields need no further
 * checks. The test of `connected` in `XAccount` is what makes passing it on valid.
 */
type ConnectedAccountProps = XAccountProps & { account: Extract<TwitterStatus, { connected: true }> };

function ConnectedAccount({ account, isImporting, isFailureTold }: ConnectedAccountProps) {
  const { username, lastSyncAt, totalImported, problem, pricePerTweet } = account;
  const { data: settings } = useSettings();
  const disconnect = () =>
    confirm({
      title: 'Disconnect your X account?',
      message: 'Kestrelbay forgets its access to it. Your imported tweets stay.',
      confirmLabel: 'Disconnect',
      // Reloading after the post swaps this card for `ConnectX` without waiting for the next
      // regular look.
      work: async () => {
        await sendJson('POST', `${X_PATH}/disconnect`);
        await reloadAnswers(STATUS_PATH);
      },
    });
  // The switch keeps no state of its own: it shows what the settings hold, so a change becomes
  // visible through them.
  const changeNightly = (twitterAutoImportEnabled: boolean) =>
    attempt('This was not saved', () => saveSettings({ twitterAutoImportEnabled }));
  return (
    <Card
      title={username ? `Connected as @${username}` : 'Connected'}
      description={
        lastSyncAt ? (
          <>
            {countOf(totalImported, 'tweet')} imported since you connected · last import{' '}
            <RelativeTime time={lastSyncAt} />
          </>
        ) : (
          'Nothing imported since you connected'
        )
      }
      actions={
        <>
          <Button look="quiet" onClick={disconnect}>
            Disconnect
          </Button>
          <Button look="primary" disabled={isImporting} onClick={syncXAccount}>
            Sync now
          </Button>
        </>
      }
    >
      {problem && !isImporting && !isFailureTold && (
        <div className="mb-3">
          <Notice tone="warning">The last import has read nothing. {explainReason(problem)}</Notice>
        </div>
      )}
      {settings && (
        <Switch
          label="Import new tweets at night"
          hint={`X charges your developer account $${pricePerTweet} for each tweet that is read: up to $${(MAX_PER_NIGHT * pricePerTweet).toFixed(2)} a night until your earlier tweets are here, then only for new ones.`}
          isOn={settings.twitterAutoImportEnabled}
          onChange={changeNightly}
        />
      )}
    </Card>
  );
}
