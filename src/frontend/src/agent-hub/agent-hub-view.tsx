import { Activity, BookOpen, Handshake, MessagesSquare, Plug, Scale, StickyNote } from 'lucide-react';
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Screen } from '#lib/ui/screen.js';
import { LoadingState } from '#lib/ui/states.js';
import { Tabs } from '#lib/ui/tabs.js';
import type { ActiveProfile } from '#shared/profile/user-profile.js';
import { ActivityTab } from './activity/activity-tab.js';
import { AsyncQuestionsTab } from './async-questions-tab.js';
import { CollaborationTab } from './collaboration/collaboration-tab.js';
import { ConnectAiClientDialog } from './connect/connect-ai-client-dialog.js';
import { DecisionsTab } from './decisions-tab.js';
import { JournalTab } from './journal/journal-tab.js';
import { PartnershipBanner } from './partnership-banner.js';
import { ScratchpadTab } from './scratchpad-tab.js';

/** Where agents keep their records when nobody can say whose profile is open. */
const FALLBACK_PROFILE = 'claude-code';

/** What AI agents have recorded for the open profile, and what they have asked of the application. */
export function AgentHubView() {
  const profile = useAnswer<ActiveProfile>('/api/active-profile');
  const [tab, setTab] = useState('decisions');
  const [isConnecting, setIsConnecting] = useState(false);
  const profileId = profile.data?.id || FALLBACK_PROFILE;

  const tabs = [
    {
      id: 'decisions',
      label: 'Decisions',
      icon: <Scale />,
      content: <DecisionsTab key={profileId} profileId={profileId} />,
    },
    {
      id: 'journal',
      label: 'Journal',
      icon: <BookOpen />,
      content: <JournalTab key={profileId} profileId={profileId} />,
    },
    {
      id: 'collaboration',
      label: 'Collaboration',
      icon: <Handshake />,
      content: <CollaborationTab key={profileId} profileId={profileId} />,
    },
    { id: 'scratchpad', label: 'Scratchpad', icon: <StickyNote />, content: <ScratchpadTab /> },
    { id: 'questions', label: 'Questions', icon: <MessagesSquare />, content: <AsyncQuestionsTab /> },
    { id: 'activity', label: 'Activity', icon: <Activity />, content: <ActivityTab /> },
  ];

  return (
    <Screen
      title="Agent Hub"
      description={
        <>
          <span title={profile.isLoading ? undefined : profileId}>
            Knowledge and activity for this profile
          </span>
          : what other AI programs, such as Claude Code, have decided with you, noted and asked here.
        </>
      }
      actions={
        <Button
          look="primary"
          title="Connect Claude Code, Claude Desktop, or any MCP client to this Kestrelbay — generates a copy-paste config snippet"
          onClick={() => setIsConnecting(true)}
        >
          <Plug /> Connect an AI Client
        </Button>
      }
    >
      <PartnershipBanner />
      {/* A question for another profile could create records there. */}
      {profile.isLoading ? (
        <LoadingState />
      ) : (
        <Tabs label="Records of agents" tabs={tabs} current={tab} onChange={setTab} />
      )}
      <ConnectAiClientDialog isOpen={isConnecting} onClose={() => setIsConnecting(false)} />
    </Screen>
  );
}
