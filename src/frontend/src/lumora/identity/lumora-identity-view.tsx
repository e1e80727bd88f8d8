import { type ReactNode, useState } from 'react';
import type { KeystoneRevisions } from '../../../../shared/lumora-identity.js';
import { classNames } from '../../lib/class-names.js';
import { Screen } from '../../lib/ui/screen.js';
import { ErrorState, LoadingState } from '../../lib/ui/states.js';
import { Tabs } from '../../lib/ui/tabs.js';
import { useAnswer } from '../../lib/use-answer.js';
import { LumoraChatHistoryList } from './chats/lumora-chat-history-list.js';
import { useChatHistory } from './chats/use-chat-history.js';
import { FirstCycle, isBlank } from './first-cycle.js';
import { IdentityActions } from './identity-actions.js';
import { type IdentityTab, listTabs } from './identity-tabs.js';
import { IdentityKeystonesTab } from './keystones/identity-keystones-tab.js';
import { useKeystoneActions } from './keystones/use-keystone-actions.js';
import type { Identity } from './load-identity.js';
import { IdentityTimelineList, LatestNote } from './notes/identity-timeline-list.js';
import { InsightHistoryList } from './notes/insight-history-list.js';
import { ReflectionsList } from './notes/reflections-list.js';
import { RevisionLogList } from './revisions/revision-log-list.js';
import { IdentitySphere } from './sphere/identity-sphere.js';
import { useGalaxyCopy } from './sphere/use-galaxy-copy.js';
import { IdentityStatsGrid } from './stats/identity-stats-grid.js';
import { StatusLine } from './status-line.js';
import { useCycles } from './use-cycles.js';
import { useIdentity } from './use-identity.js';
import { useStatus } from './use-status.js';
import { useTransfer } from './use-transfer.js';

/** Who Lumora is by now, as it grows each night out of what she and the models have noted. */
export function LumoraIdentityView() {
  const [tab, setTab] = useState<IdentityTab>('stats');
  const { status, ...tellers } = useStatus();
  const { identity, error, reload } = useIdentity();
  const sphere = identity?.sphere ?? null;
  useGalaxyCopy(sphere);
  const transfer = useTransfer({ ...tellers, sphere, reload });

  const revisions = useAnswer<KeystoneRevisions>('/api/lumora/keystones/revisions?limit=200', {
    isPaused: tab !== 'revisions',
  });
  const chats = useChatHistory(tab === 'chats');
  const actions = useKeystoneActions(reload);
  const cycles = useCycles(tellers);

  /** What stays on the screen while it is loaded anew. */
  const show = (render: (identity: Identity) => ReactNode) => {
    if (error)
      return (
        <ErrorState
          title="Lumora’s identity could not be loaded"
          message={`Error: ${error}`}
          onRetry={reload}
        />
      );
    return identity ? render(identity) : <LoadingState label="Loading identity data..." />;
  };
  const contents: Record<IdentityTab, ReactNode> = {
    stats: (
      <div className={classNames('grid grid-cols-1 items-start gap-8', identity && '@3xl:grid-cols-2')}>
        {show(({ stats, timeline }) => (
          <div className="flex flex-col gap-6">
            <LatestNote items={timeline.items} />
            <IdentityStatsGrid stats={stats} onOpen={setTab} />
          </div>
        ))}
        {identity && <IdentitySphere data={sphere} size={480} />}
      </div>
    ),
    timeline: show(({ timeline }) => <IdentityTimelineList items={timeline.items} />),
    keystones: show(({ keystones, brief }) => (
      <IdentityKeystonesTab keystones={keystones} brief={brief} actions={actions} cycles={cycles} />
    )),
    reflections: show(({ timeline }) => <ReflectionsList items={timeline.items} />),
    insights: show(({ insights }) => <InsightHistoryList insights={insights.insights} />),
    revisions: error ? (
      show(() => null)
    ) : (
      <RevisionLogList log={revisions.data} error={revisions.error} reload={revisions.reload} />
    ),
    chats: error ? show(() => null) : <LumoraChatHistoryList {...chats} />,
  };
  const tabs = listTabs({ identity, revisions: revisions.data, chats: chats.conversations });

  return (
    <Screen
      title="Lumora Identity"
      description={
        <StatusLine status={cycles.running ? { text: cycles.running } : status}>
          What Lumora has come to know of herself, night by night.
        </StatusLine>
      }
      backLabel="Back to Home"
      actions={<IdentityActions {...transfer} />}
      isFilled
    >
      <div className="h-full overflow-y-auto">
        <div className="max-w-screen-2xl px-10 pt-2 pb-8">
          {identity && isBlank(identity) && !chats.conversations?.length ? (
            <FirstCycle>
              <IdentitySphere data={sphere} size={480} />
            </FirstCycle>
          ) : (
            <Tabs
              label="Lumora's identity"
              tabs={tabs.map(({ id, label }) => ({ id, label, content: contents[id] }))}
              current={tab}
              onChange={(id) => setTab(id as IdentityTab)}
            />
          )}
        </div>
      </div>
    </Screen>
  );
}
