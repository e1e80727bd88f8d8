import { UserRound } from 'lucide-react';
import { useAnswer } from '#lib/server/use-answer.js';
import { LumoraSunCanvas } from '#lib/sun/lumora-sun-canvas.js';
import { Button } from '#lib/ui/button.js';
import { Screen } from '#lib/ui/screen.js';
import { openView } from '#lib/window/navigation.js';
import type { ActiveProfile } from '#shared/profile/user-profile.js';
import { useRunningTutorial } from '../tutorials/running-tutorial.js';
import { FirstSteps } from './first-steps.js';
import { GuidedTutorialsList } from './guided-tutorials-list.js';
import { HomeStats } from './home-stats.js';
import { formatTodayLong } from './home-times.js';
import { DailyInsightCard } from './insight/daily-insight-card.js';
import { OnboardingChecklist } from './onboarding/onboarding-checklist.js';
import { OpenTodos } from './open-todos.js';
import { ProcessingDial } from './processing/processing-dial.js';
import { QuickActions } from './quick-actions.js';
import { RecentProjects } from './recent-projects.js';
import { TodaysNews } from './todays-news.js';
import { useDashboard } from './use-dashboard.js';

/** So many memories show that somebody knows their way around. */
const SETTLED_IN = 100;

export function HomeView() {
  const dashboard = useDashboard();
  const profileName = useAnswer<ActiveProfile>('/api/active-profile').data?.name;
  const completedTutorials = useRunningTutorial(({ completed }) => completed);
  if (!dashboard) {
    return (
      <div role="status" aria-label="Loading…" className="h-full">
        <LumoraSunCanvas background="transparent" />
      </div>
    );
  }

  const { userName, apiKeys, memory, projects, latestNews } = dashboard;
  const name = userName || profileName;
  const today = formatTodayLong();
  // Where the archive cannot be read, nobody is taken for a newcomer.
  const isNew = memory !== null && memory.liveEntries < SETTLED_IN;
  return (
    <Screen
      title={name ? `Welcome back, ${name}` : 'Kestrelbay Knowledge Studio'}
      description={today}
      actions={
        <Button look="quiet" onClick={() => openView('contextProfile')}>
          <UserRound /> Your profile
        </Button>
      }
    >
      <div className="@container flex flex-col gap-4">
        <div className="grid grid-cols-1 gap-4 @2xl:grid-cols-2 @5xl:grid-cols-[minmax(0,3fr)_minmax(0,2fr)]">
          <RecentProjects projects={projects} />
          <OpenTodos />
        </div>
        <div className="grid auto-cols-fr gap-4 @2xl:grid-flow-col">
          <DailyInsightCard key={today} />
          {latestNews && <TodaysNews key={`${latestNews.date} ${latestNews.ranAt}`} digest={latestNews} />}
        </div>
        <HomeStats dashboard={dashboard} />
        <QuickActions />
        <ProcessingDial hasApiKey={Object.values(apiKeys ?? {}).some(Boolean)} />
        <FirstSteps>
          <GuidedTutorialsList startsOpen={isNew} />
          <OnboardingChecklist stats={{ ...dashboard, completedTutorials }} startsOpen={isNew} />
        </FirstSteps>
      </div>
    </Screen>
  );
}
