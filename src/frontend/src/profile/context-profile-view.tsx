import { useState } from 'react';
import type { MemoryStats } from '../../../shared/memory-stats.js';
import type { CurrentSummary, SummaryRequest } from '../../../shared/profile.js';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { Screen } from '../lib/ui/screen.js';
import { useAnswer } from '../lib/use-answer.js';
import { copyMicroPrompt } from './copy-micro-prompt.js';
import { useAnalyzeProvider } from './generate/analyze-providers.js';
import { GenerateButton } from './generate/generate-button.js';
import { ProfileProviderPicker } from './generate/provider-picker.js';
import { StepList } from './generate/step-list.js';
import { SummaryActions } from './generate/summary-actions.js';
import { useGeneration } from './generate/use-generation.js';
import { GuidedProfileQuestionnaire } from './guided/guided-profile-questionnaire.js';
import { MemoryOverview } from './memory-overview.js';
import { ProfileFacts } from './profile-facts.js';
import { TextBox } from './text-box.js';
import { useProfileExport } from './use-profile-export.js';

/** The two ways to a profile: written by a model from the user's memories, or by answers to a few questions. */
export function ContextProfileView() {
  const { data: stats } = useAnswer<MemoryStats>('/api/memory-info');
  const { data: current } = useAnswer<CurrentSummary>('/api/current-ai-summary');
  const { availability, provider, choose, hasNone } = useAnalyzeProvider();
  const { states, portrait, generated } = useGeneration(stats);
  const [isAsking, setIsAsking] = useState(false);
  const { isExporting, exportProfile } = useProfileExport();
  const exportButton = (
    <Button disabled={isExporting} onClick={() => void exportProfile()}>
      {isExporting ? 'Exporting…' : 'Export Profile'}
    </Button>
  );

  return (
    <Screen
      title="Context Profile Generator"
      description="Your context profile helps AI understand who you are, how you work, and what matters to you. Generate one automatically from your conversation history, refine it with the guided questionnaire, or both."
    >
      {generated?.summary ? (
        <div ref={scrollIntoSight}>
          <Card title="Generated Context Profile">
            <TextBox label="Generated profile" text={generated.summary} />
            <div className="mt-4 flex flex-wrap gap-2">
              <SummaryActions summary={generated.summary} />
              <Button onClick={() => void copyMicroPrompt()}>Copy Micro Prompt</Button>
              {exportButton}
            </div>
          </Card>
        </div>
      ) : (
        current?.summary && (
          <Card title="Current AI Profile Summary">
            <TextBox label="Current summary" text={current.summary} />
            <div className="mt-3 flex items-center justify-between gap-4">
              <p className="text-ink-faint text-sm">
                This summary will be updated when you generate a new profile below.
              </p>
              {exportButton}
            </div>
          </Card>
        )
      )}
      <ProfileFacts />
      <Card title="Auto-Generate Profile">
        <div className="flex flex-col gap-5">
          <ProfileProviderPicker provider={provider} onChange={choose} availability={availability} />
          {!generated?.summary && (
            <GenerateButton
              portrait={portrait}
              hasNoProvider={hasNone}
              onClick={() => void portrait.start({ provider } satisfies SummaryRequest)}
            />
          )}
          <StepList states={states} rawData={generated?.rawData ?? ''} />
          <p className="text-ink-faint text-xs">
            Click the button to have Kestrelbay scan a random sampling of your conversation history and
            memories to build an automatic profile of who you are, how you work, and what matters to you (with
            a sampling of your memories sent to an LLM via API for analysis). This provides a basic one-click
            personalization starting point — but note that it won't have much to pull from until you've
            imported some conversation sources, or spent some time chatting in the app across different
            projects.
          </p>
        </div>
      </Card>
      <Card title="Guided Profile">
        <p className="text-ink-soft">
          The auto-generated profile captures what AI observed about you. The guided profile captures what{' '}
          <i>you</i> want AI to know. Answer a few targeted questions to add nuance, correct assumptions, and
          emphasize what matters most. Your direct answers take precedence over AI-inferred content.
        </p>
        <p className="mt-2 mb-4 text-ink-faint text-sm">
          8 questions across 3 groups. Takes about 5 minutes. Revisit periodically as your goals and tools
          evolve.
        </p>
        <Button onClick={() => setIsAsking(true)}>Start Guided Profile</Button>
      </Card>
      {stats && <MemoryOverview stats={stats} />}
      {isAsking && <GuidedProfileQuestionnaire onClose={() => setIsAsking(false)} />}
    </Screen>
  );
}

/** The button that asked for it lies further down. */
function scrollIntoSight(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' });
}
