/*
 * Puts the identity screen together: it loads the identity, calls the hooks for revisions, chats,
 * changes and cycles, and hands their results to the tabs. The open tab is kept in the navigation
 * store and not in local state, so other screens can choose it as well. Keystone changes and
 * transfers are given the reload of the identity, which brings their effect back into the tabs. A
 * blank identity shows the introduction in place of the tabs.
 */
import type { ReactNode } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Screen } from '#lib/ui/screen.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { Tabs } from '#lib/ui/tabs.js';
import { openView, useNavigation } from '#lib/window/navigation.js';
import { useDreamNights } from '#lib/work/use-dream-nights.js';
import type { KeystoneRevisions } from '#shared/lumora/lumora-identity.js';
import { AboutLumora } from './about/about-lumora.js';
import { LumoraChatHistoryList } from './chats/lumora-chat-history-list.js';
import { useChatHistory } from './chats/use-chat-history.js';
import { FirstCycle, isBlank } from './first-cycle.js';
import { IdentityActions } from './identity-actions.js';
import { type IdentityTab, isIdentityTab, listTabs } from './identity-tabs.js';
import { IdentityKeystonesTab } from './keystones/identity-keystones-tab.js';
import { useKeystoneActions } from './keystones/use-keystone-actions.js';
import type { Identity } from './load-identity.js';
import { IdentityTimelineList } from './notes/identity-timeline-list.js';
import { InsightHistoryList } from './notes/insight-history-list.js';
import { ReflectionsList } from './notes/reflections-list.js';
import { RevisionLogList } from './revisions/revision-log-list.js';
import { IdentitySphere } from './sphere/identity-sphere.js';
import { useGalaxyCopy } from './sphere/use-galaxy-copy.js';
import { StatusLine } from './status-line.js';
import { useCycles } from './use-cycles.js';
import { useIdentity } from './use-identity.js';
import { useStatus } from './use-status.js';
import { useTransfer } from './use-transfer.js';

/** Who Lumora is by now, as it grows each night out of what she and the models have noted. */
export function LumoraIdentityView() {
  // Another screen may ask for a tab while this one is open.
  const wanted = useNavigation(({ initialSection }) => initialSection);
  // The section may be missing or be no tab of this screen; then the first tab is shown.
  const tab: IdentityTab = isIdentityTab(wanted) ? wanted : 'stats';
  // Writes the same field that is read above, so a click and a request from another screen take
  // the same way.
  const setTab = (initialSection: IdentityTab) => useNavigation.setState({ initialSection });
  // Transfers and cycles are given the same tellers, while the status itself goes to the line
  // under the title.
  const { status, ...tellers } = useStatus();
  const { identity, error, reload } = useIdentity();
  // Stays null until the identity is there, so whatever takes the sphere must cope with null.
  const sphere = identity?.sphere ?? null;
  useGalaxyCopy(sphere);
  const transfer = useTransfer({ ...tellers, sphere, reload });

  // Not asked for until its tab is open; the label makes do with the count from the identity until
  // then.
  const revisions = useAnswer<KeystoneRevisions>('/api/lumora/keystones/revisions', {
    isPaused: tab !== 'revisions',
  });
  const chats = useChatHistory(tab === 'chats');
  const actions = useKeystoneActions(reload);
  const cycles = useCycles(tellers);
  const isDreaming = useDreamNights();

  /** What stays on the screen while it is loaded anew. */
  const show = (render: (identity: Identity) => ReactNode) => {
    // A loaded identity goes before an error, so a reload that fails does not wipe the tab. The
    // error takes its place only when there is nothing to show.
    if (identity) return render(identity);
    return error ? (
      <ErrorState
        title="Lumora’s identity could not be loaded"
        message={`Error: ${error}`}
        onRetry={reload}
      />
    ) : (
      <LoadingState label="Loading identity data..." />
    );
  };
  // Revisions and chats do not go through show: they have answers of their own and can be read
  // even when the identity fails to load. The Record type makes it a type error to add a tab
  // without its content.
  const contents: Record<IdentityTab, ReactNode> = {
    stats: show((loaded) => <AboutLumora identity={loaded} onOpen={setTab} />),
    timeline: show(({ timeline }) => <IdentityTimelineList items={timeline.items} />),
    keystones: show(({ keystones, brief }) => (
      <IdentityKeystonesTab keystones={keystones} brief={brief} actions={actions} cycles={cycles} />
    )),
    reflections: show(({ timeline }) => <ReflectionsList items={timeline.items} />),
    insights: show(({ insights }) => <InsightHistoryList first={insights} />),
    revisions: <RevisionLogList log={revisions.data} error={revisions.error} reload={revisions.reload} />,
    chats: <LumoraChatHistoryList {...chats} />,
  };
  const tabs = listTabs({ identity, revisions: revisions.data, chats: chats.conversations });

  // While a cycle runs, its text takes the place of the status. Chats and insights are exempt from
  // the introduction because its buttons lead to them; otherwise a click would change the tab and
  // leave the same page standing. The cast in onChange holds because the ids handed to Tabs come
  // from listTabs.
  return (
    <Screen
      title="Lumora Identity"
      answers={[{ data: identity, error, reload }]}
      description={
        <StatusLine status={cycles.running ? { text: cycles.running } : status}>
          What Lumora has learned with you, in her own words.
          {identity && !isBlank(identity) && isDreaming === false && <NoNights />}
        </StatusLine>
      }
      backLabel="Back to Home"
      actions={<IdentityActions {...transfer} />}
    >
      {identity && isBlank(identity) && tab !== 'chats' && tab !== 'insights' ? (
        <FirstCycle
          onOpenInsights={identity.insights.total > 0 ? () => setTab('insights') : undefined}
          onOpenChats={chats.conversations?.length ? () => setTab('chats') : undefined}
        >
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
    </Screen>
  );
}

/** Much below speaks of what happens each night. */
function NoNights() {
  // JSX drops white space around a line break, so without the explicit spaces the words would run
  // into the sentence before and into the button.
  return (
    <>
      {' '}
      Nothing is added at night:{' '}
      <button type="button" onClick={() => openView('tasks')} className="text-info hover:underline">
        no Dream Cycle runs then
      </button>
      .
    </>
  );
}
