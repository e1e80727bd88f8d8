/*
 * Collects what the questions are made from: press profile, brief, dates, sources and
 * spokesperson. The values live in the interview, so each edit goes out through `change` and
 * nothing is lost when this step is unmounted. The profile takes another way, `chooseProfile`,
 * which is handed the profile itself rather than its id. One fieldset around everything locks the
 * fields while questions are generated.
 */
import { Button } from '#lib/ui/button.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { Notice } from '#lib/ui/notice.js';
import { Select } from '#lib/ui/select.js';
import { InterviewSources } from './interview-sources.js';
import { SpeakerFields } from './speaker-fields.js';
import type { Interview } from './use-interview.js';

/**
 * `onCreateProfile` makes the dialog show the profile editor in place of this step. What was typed
 * here is still there afterwards, because it belongs to the interview.
 */
type SetupStepProps = { interview: Interview; onCreateProfile: () => void };

/** What the questions are made from. */
export function SetupStep({ interview, onCreateProfile }: SetupStepProps) {
  // A missing `profiles` differs from an empty one. The notice to create a profile appears for an
  // empty list alone; a missing list gives a select with just '(select a profile)', and
  // `profilesError`, if there is one, as its hint. That first option has the value '', which
  // matches no profile's id in the search, so `chooseProfile` is then called with undefined:
  // choosing it takes the selection back.
  const { profiles, pressProfileId, brief, releaseDate, embargoUntil, isGenerating, change } = interview;
  return (
    <fieldset disabled={isGenerating} className="flex flex-col gap-5">
      {profiles?.length === 0 ? (
        <Notice
          tone="info"
          action={
            <Button size="small" onClick={onCreateProfile}>
              Create Press Profile first
            </Button>
          }
        >
          You need a Press Profile to use the Q&A flow — it supplies the spokesperson, organization context,
          and boilerplate that grounds the interview questions.
        </Notice>
      ) : (
        <Select
          label="Press Profile (required)"
          disabled={isGenerating}
          hint={interview.profilesError ?? undefined}
          value={pressProfileId}
          options={[
            { value: '', label: '(select a profile)' },
            ...(profiles ?? []).map(({ id, label }) => ({ value: id, label })),
          ]}
          onChange={(chosen) => interview.chooseProfile(profiles?.find(({ id }) => id === chosen))}
        />
      )}
      <TextArea
        label="Brief (required) — what is the press release about?"
        rows={4}
        maxLength={5000}
        placeholder="e.g. We launch Tidebook 2 on 12 May: the logbook for sailors now works without a connection and reads tide tables aloud. Free for lifeboat crews."
        hint="The questions will be tailored to this brief. This text will also populate the new piece's brief field."
        value={brief}
        onChange={({ target }) => change({ brief: target.value })}
      />
      <div className="grid grid-cols-2 gap-4">
        <TextField
          type="date"
          label="Release Date (defaults to today)"
          hint="Used as the dateline date. Set for back-dated or future-dated releases; leave blank for today."
          value={releaseDate}
          onChange={({ target }) => change({ releaseDate: target.value })}
        />
        <TextField
          type="datetime-local"
          label="Embargo Until (optional)"
          hint={'When set, the lead label becomes "EMBARGOED UNTIL …" instead of "FOR IMMEDIATE RELEASE."'}
          value={embargoUntil}
          onChange={({ target }) => change({ embargoUntil: target.value })}
        />
      </div>
      <InterviewSources interview={interview} />
      <SpeakerFields
        title="Spokesperson"
        hint="Who is being quoted — defaults from Press Profile media contact"
        speaker={interview.speaker}
        placeholders={{ name: 'e.g. Your Name', role: 'e.g. Your Company' }}
        onChange={(speaker) => change({ speaker })}
      />
    </fieldset>
  );
}
