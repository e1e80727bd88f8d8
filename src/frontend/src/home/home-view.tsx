import { LumoraSunCanvas } from '../lib/sun/lumora-sun-canvas.js';
import { Screen } from '../lib/ui/screen.js';
import type { TutorialDefinition } from '../tutorials/tutorial.js';
import type { HasView } from './dashboard.js';
import { GuidedTutorialsList } from './guided-tutorials-list.js';
import { HomeStats } from './home-stats.js';
import { formatTodayLong } from './home-times.js';
import { OnboardingChecklist } from './onboarding/onboarding-checklist.js';
import { OpenTodos } from './open-todos.js';
import { QuickActions } from './quick-actions.js';
import { RecentProjects } from './recent-projects.js';
import { TodaysNews } from './todays-news.js';
import { useDashboard } from './use-dashboard.js';

type HomeViewProps = {
  onNavigate: (view: string) => void;
  /** Cards of features whose screen does not exist are left out. */
  hasView: HasView;
  activeProfileName: string;
  onProjectSelect: (projectId: string) => void;
  onNewProject: () => void;
  tutorialProgress: { completed: ReadonlySet<string>; isCompleted: (id: string) => boolean };
  onStartTutorial: (tutorial: TutorialDefinition) => void;
};

export function HomeView(props: HomeViewProps) {
  const { onNavigate, hasView, onNewProject, tutorialProgress } = props;
  const dashboard = useDashboard(hasView);
  if (!dashboard) {
    return (
      <div role="status" aria-label="Loading…" className="h-full">
        <LumoraSunCanvas background="transparent" />
      </div>
    );
  }

  const { userName, projects, todos, latestNews } = dashboard;
  const name = userName || props.activeProfileName;
  return (
    <Screen
      title={name ? `Welcome back, ${name}` : 'Kestrelbay Knowledge Studio'}
      description={formatTodayLong()}
      isWide
    >
      <HomeStats dashboard={dashboard} hasView={hasView} />
      <div className="grid grid-cols-5 gap-4">
        <QuickActions hasView={hasView} onNavigate={onNavigate} onNewProject={onNewProject} />
        <RecentProjects projects={projects} onSelect={props.onProjectSelect} onNewProject={onNewProject} />
      </div>
      {hasView('todos') && <OpenTodos todos={todos} onShowAll={() => onNavigate('todos')} />}
      {latestNews && (
        <TodaysNews
          key={`${latestNews.date} ${latestNews.ranAt}`}
          digest={latestNews}
          onOpen={() => onNavigate('news')}
        />
      )}
      <GuidedTutorialsList
        progress={tutorialProgress}
        hasView={hasView}
        onStartTutorial={props.onStartTutorial}
      />
      <OnboardingChecklist
        stats={{ ...dashboard, completedTutorials: tutorialProgress.completed }}
        hasView={hasView}
        onNavigate={onNavigate}
        onNewProject={onNewProject}
        onStartTutorial={props.onStartTutorial}
      />
    </Screen>
  );
}
