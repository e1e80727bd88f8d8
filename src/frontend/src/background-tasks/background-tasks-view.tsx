import { Screen } from '../lib/ui/screen.js';
import { JobHistory } from './jobs/job-history.js';
import { JobsCard } from './jobs/jobs-card.js';
import { useJobs } from './jobs/use-jobs.js';
import { DreamCycleCard } from './runs/dream-cycle-card.js';
import { MemoryDigestCard } from './runs/memory-digest-card.js';
import { SmartConnectionsCard } from './runs/smart-connections-card.js';
import { TopicsCard } from './runs/topics-card.js';
import { ArchiveCard } from './settings/archive-card.js';
import { ConsentNotice } from './settings/consent-notice.js';
import { ProcessingCard } from './settings/processing-card.js';
import { ScheduleCard } from './settings/schedule-card.js';
import { useProcessing } from './settings/use-processing.js';

/** The work that nobody watches: what it does, how to start it by hand, and who may do it when. */
export function BackgroundTasksView() {
  const jobs = useJobs();
  const processing = useProcessing();
  return (
    <Screen
      title="Background Tasks"
      description="What Kestrelbay makes of your memories while you are not watching."
      isWide
    >
      <ConsentNotice processing={processing} />
      <div className="grid grid-cols-1 items-start gap-6 @5xl:grid-cols-[minmax(0,1fr)_24rem] @5xl:grid-rows-[auto_1fr]">
        <div className="flex min-w-0 flex-col gap-6">
          <div className="grid grid-cols-1 gap-6 @3xl:grid-cols-2">
            <MemoryDigestCard jobs={jobs} />
            <SmartConnectionsCard jobs={jobs} />
            <DreamCycleCard jobs={jobs} />
            <TopicsCard />
          </div>
          <JobsCard jobs={jobs} />
        </div>
        <div className="flex min-w-0 flex-col gap-6 @5xl:row-span-2">
          <ProcessingCard processing={processing} />
          <ScheduleCard />
          <ArchiveCard />
        </div>
        <JobHistory />
      </div>
    </Screen>
  );
}
