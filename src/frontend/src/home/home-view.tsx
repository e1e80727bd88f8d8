import { UserRound } from 'lucide-react';
import type { ActiveProfile } from '../../../shared/user-profile.js';
import { openView } from '../lib/navigation.js';
import { LumoraSunCanvas } from '../lib/sun/lumora-sun-canvas.js';
import { Button } from '../lib/ui/button.js';
import { Screen } from '../lib/ui/screen.js';
import { useAnswer } from '../lib/use-answer.js';
import { useRunningTutorial } from '../tutorials/running-tutorial.js';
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

  const { userName, apiKeys, projects, todos, latestNews } = dashboard;
  const name = userName || profileName;
  const today = formatTodayLong();
  return (
    <Screen
      title={name ? `Welcome back, ${name}` : 'Kestrelbay Knowledge Studio'}
      description={today}
      actions={
        <Button look="quiet" onClick={() => openView('contextProfile')}>
          <UserRound /> Your profile
        </Button>
      }
      isWide
    >
      <div className="@container flex flex-col gap-3">
        <div className="grid grid-cols-1 gap-3 @2xl:grid-cols-2">
          <RecentProjects projects={projects} />
          <OpenTodos todos={todos} />
        </div>
        <DailyInsightCard key={today} />
        <HomeStats dashboard={dashboard} />
        <QuickActions />
        <ProcessingDial hasApiKey={Object.values(apiKeys ?? {}).some(Boolean)} />
        {latestNews && <TodaysNews key={`${latestNews.date} ${latestNews.ranAt}`} digest={latestNews} />}
        <GuidedTutorialsList />
        <OnboardingChecklist stats={{ ...dashboard, completedTutorials }} />
      </div>
    </Screen>
  );
}
