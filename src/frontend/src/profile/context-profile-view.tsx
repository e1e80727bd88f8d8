/*
 * Shows the stored profile for reading and editing, beside a card that has a model write it and a
 * card that opens a guided questionnaire. The outer component loads the profile and the current
 * summary, and settles whether anything is known of the user. The inner one is mounted only when
 * both requests are through, and arranges the cards by that answer. What is known, what is being
 * edited and whether generating is possible together decide which card comes first and which
 * button stands out.
 */
import { ArrowRight } from 'lucide-react';
import { useState } from 'react';
import { useIsBegun } from '#lib/forms/begun-forms.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { classNames } from '#lib/ui/class-names.js';
import { Folded } from '#lib/ui/folded.js';
import { Screen } from '#lib/ui/screen.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import type { MemoryStats } from '#shared/memory/memory-stats.js';
import type { CurrentSummary } from '#shared/profile/profile.js';
import { readSummary } from '#shared/profile/profile-portrait.js';
import { ProfileSheet } from './editor/profile-sheet.js';
import { isTold, useStoredProfile } from './editor/use-profile-editor.js';
import { useAnalyzeProvider } from './generate/analyze-providers.js';
import { ProfileWriter } from './generate/profile-writer.js';
import { useGeneration } from './generate/use-generation.js';
import { GuidedProfileQuestionnaire } from './guided/guided-profile-questionnaire.js';
import { MemoryOverview } from './memory-overview.js';
import { Portrait } from './portrait.js';

/** Who the user is, as every model is told; beside it the two ways to fill it. */
export function ContextProfileView() {
  const { data: profile, error, refetch } = useStoredProfile();
  const { data: current, isLoading } = useAnswer<CurrentSummary>('/api/current-ai-summary');
  // Where the profile has none, one may stand among the memories.
  const summary = profile && (readSummary(profile) || current?.summary);
  // Either a summary or told fields are enough. It is false while the profile is still loading, so
  // code that must tell "empty" from "not yet there" also looks at `profile`.
  const isKnown = Boolean(summary) || (profile !== undefined && isTold(profile));
  // A loaded profile wins over an error, so a failed later request does not take away what is on
  // the screen. The error takes the place of the view only when there is no profile to show.
  const show = () => {
    if (profile && !isLoading) return <KnownProfile summary={summary} isKnown={isKnown} />;
    if (!error) return <LoadingState label="Loading profile…" />;
    return (
      <ErrorState
        title="Your profile could not be loaded"
        message={error.message}
        onRetry={() => void refetch()}
      />
    );
  };
  // Until the profile has arrived, the description is the one for a known user without its hint to
  // click; the invitation to generate one appears only once the profile is there and proves empty.
  return (
    <Screen
      title="Context Profile Generator"
      answers={[{ data: profile, error: error?.message, reload: refetch }]}
      description={
        isKnown || !profile
          ? `Who you are, as every model here is told.${isKnown ? ' Click anything to change it.' : ''}`
          : 'Your context profile helps AI understand who you are, how you work, and what matters to you. Generate one automatically from your conversation history, refine it with the guided questionnaire, or both.'
      }
      actions={
        isKnown && (
          <Button onClick={() => openView('wayfold')}>
            Use it in another AI <ArrowRight />
          </Button>
        )
      }
    >
      {show()}
    </Screen>
  );
}

type KnownProfileProps = { summary: string | undefined; isKnown: boolean };

/**
 * Both useIsBegun calls stand in an array so that they run on every render. Joined with `||`, the
 * second would be skipped whenever the first is true, and React needs the same hooks in the same
 * order each time.
 */
function KnownProfile({ summary, isKnown }: KnownProfileProps) {
  const { data: stats } = useAnswer<MemoryStats>('/api/memory-info');
  const providers = useAnalyzeProvider();
  const generation = useGeneration({
    otherwise: 'AI analysis failed',
    elsewhere: 'Your profile was not written',
  });
  // The questionnaire is mounted only while this is true, so closing it discards its component
  // state.
  const [isAsking, setIsAsking] = useState(false);
  // Then its own button is the one that counts.
  const isChanging = [useIsBegun('profile'), useIsBegun('portrait')].some(Boolean);
  // Only a count of exactly 0 rules generating out; while the stats are still loading it counts as
  // possible. If it is possible, the generating card has the main button, otherwise the guided one
  // has. While an edit is begun, neither has.
  const canGenerate = stats?.liveEntries !== 0 && !providers.hasNone;
  // The portrait counts as new only if the text on show is the one just generated, compared
  // without outer blanks. Without any summary both sides can be undefined and so equal, which has
  // no effect because no portrait is drawn then.
  const isNew = generation.hasEnded && generation.generated?.summary.trim() === summary?.trim();
  // With a known profile the sheet takes the free width and the side column 20rem. With none, both
  // columns are equally wide and the side column moves to the front.
  return (
    <>
      <div
        className={classNames(
          'grid items-start gap-6',
          isKnown ? '@4xl:grid-cols-[minmax(0,1fr)_20rem]' : '@4xl:grid-cols-2',
        )}
      >
        <Card label="Your profile" className={isKnown ? undefined : 'border-dashed'}>
          <ProfileSheet
            portrait={summary && <Portrait summary={summary} isNew={isNew} />}
            isBlank={!isKnown}
          />
        </Card>
        {/* While there is nothing to read, this is what one comes for. */}
        <aside className={classNames('grid items-start gap-6', !isKnown && 'order-first')}>
          <Card title="Auto-Generate Profile" className={canGenerate ? undefined : 'order-last'}>
            <ProfileWriter
              generation={generation}
              providers={providers}
              stats={stats}
              isMain={!isChanging && canGenerate}
            />
          </Card>
          <Card title="Guided Profile">
            <p className="text-ink-soft">
              8 questions across 3 groups. Takes about 5 minutes. Revisit periodically as your goals and tools
              evolve.
            </p>
            <Button
              look={!isChanging && !canGenerate ? 'primary' : 'secondary'}
              className="my-4"
              onClick={() => setIsAsking(true)}
            >
              Start Guided Profile
            </Button>
            <Folded label="What it is for">
              <p className="text-ink-faint text-sm">
                The auto-generated profile captures what AI observed about you. The guided profile captures
                what <i>you</i> want AI to know. Answer a few targeted questions to add nuance, correct
                assumptions, and emphasize what matters most. Your direct answers take precedence over
                AI-inferred content.
              </p>
            </Folded>
          </Card>
        </aside>
      </div>
      {stats && <MemoryOverview stats={stats} />}
      {isAsking && <GuidedProfileQuestionnaire onClose={() => setIsAsking(false)} />}
    </>
  );
}
