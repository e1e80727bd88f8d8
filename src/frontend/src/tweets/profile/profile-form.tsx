/*
 * Edits the tweets profile, which is saved in two ways. The fields for voice, schedule and seeds
 * change a copy held by useForm and reach the server only with the Save button. The two switches
 * show the saved profile and store their change at once through saveNow. When drafting is on,
 * ManagedTaskNote reports on the task that does it.
 */
import { useForm } from '#lib/forms/use-form.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { ChoiceCards } from '#lib/ui/choice-cards.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { Folded } from '#lib/ui/folded.js';
import { Select } from '#lib/ui/select.js';
import { Switch } from '#lib/ui/switch.js';
import { TagInput } from '#lib/ui/tag-input.js';
import { showToast } from '#lib/window/toast.js';
import type { TweetSeedSource, TweetsProfile } from '#shared/writing/tweet-drafts.js';
import { changeTweetsProfile, type TweetsProfileEditor } from '../use-tweets-profile.js';
import { ManagedTaskNote } from './managed-task-note.js';
import { OtherAccounts } from './other-accounts.js';
import { VoiceSamples } from './voice-samples.js';

/**
 * The Select takes its options from this list, and its change handler looks the chosen value up
 * here again. The type checks each value but does not demand that the list is complete, so a new
 * cadence has to be added by hand to be offered.
 */
const CADENCES: { value: TweetsProfile['cadence']; label: string }[] = [
  { value: 'daily', label: 'Daily' },
  { value: 'threeTimesWeek', label: 'Three times a week (Mon/Wed/Fri)' },
  { value: 'weekly', label: 'Weekly (Sundays)' },
];

/**
 * As with the cadences, the compiler does not notice a seed source that is missing here; it would
 * just not be offered.
 */
const SEEDS: { value: TweetSeedSource; label: string; detail: string }[] = [
  { value: 'none', label: 'Nothing', detail: 'Lumora chooses what to write about.' },
  { value: 'past-tweet', label: 'A tweet of yours', detail: 'One that you have imported from this account.' },
  { value: 'manual-source', label: 'A source of yours', detail: 'One of those under Sources.' },
  { value: 'news-digest', label: 'A news story', detail: 'From your latest news digest.' },
  { value: 'trending-tweet', label: 'A trending tweet', detail: 'From your latest Twitter trends.' },
];

type ProfileFormProps = { saved: TweetsProfile; editor: TweetsProfileEditor; hasToneProfile: boolean };

/**
 * Here saved is what the server has and profile is the copy being edited. The tone switch shows as
 * off without a tone profile even if saved.useToneProfile is true; that stored choice shows again
 * once there is one.
 */
export function ProfileForm({ saved, editor, hasToneProfile }: ProfileFormProps) {
  const { managedTask, saveNow } = editor;
  // Each field hands edit only the key that it changes. An account picked in OtherAccounts takes
  // the same way, so it too counts only after the profile is saved.
  const {
    values: profile,
    change: edit,
    isChanged,
    save,
  } = useForm({ name: 'tweets-profile', stored: saved });
  const { attempt, isRunning } = useAttempts();
  // A save can run in the shared editor or in the attempt started here. Either one disables both
  // switches, so that a switch is not stored in the middle of a save of the whole profile.
  const isSaving = editor.isSaving || isRunning();
  // The calls are nested: save supplies the changes, and attempt wraps the whole with the words
  // for a failure. If the request throws, the toast of success is never reached.
  const saveProfile = () =>
    attempt('Save failed', () =>
      save(async (changes) => {
        // The state of the task is read from this answer because managedTask above still describes
        // it as it was before the save.
        const answer = await changeTweetsProfile(changes);
        // Another time switches the task off, so that nothing runs that the user has not just seen.
        const isActive = answer.managedTask?.effectiveEnabled;
        // An answer without a managed task leaves isActive undefined, which is reported as
        // disabled.
        showToast(`Saved — scheduled task ${isActive ? 'active' : 'disabled'}`, 3000, 'success');
      }),
    );
  // The Save button is disabled only if nothing was changed, the task exists and its template is
  // up to date. An unchanged profile can therefore still be saved when managedTask is null or
  // templateStale is set, which is just what the hint of the drafting switch and ManagedTaskNote
  // ask the user to do.
  return (
    <div className="grid @4xl:grid-cols-2 items-start gap-6">
      <div className="flex flex-col gap-6">
        <Card title="Voice">
          <div className="flex flex-col gap-4">
            <TextField
              label="Handle"
              placeholder="@you"
              maxLength={100}
              value={profile.handle}
              onChange={({ target }) => edit({ handle: target.value })}
            />
            <OtherAccounts handle={profile.handle} onChoose={(handle) => edit({ handle })} />
            <TextArea
              label="What the account is about"
              rows={2}
              maxLength={1000}
              value={profile.bio}
              onChange={({ target }) => edit({ bio: target.value })}
            />
            <TextArea
              label="Voice and tone"
              rows={4}
              maxLength={4000}
              placeholder="Dry, short sentences. Never a question at the end."
              value={profile.voicePrompt}
              onChange={({ target }) => edit({ voicePrompt: target.value })}
            />
            <Folded label="More" name="More about your voice">
              <TextField
                label="Display name"
                maxLength={100}
                value={profile.displayName}
                onChange={({ target }) => edit({ displayName: target.value })}
              />
              <VoiceSamples
                samples={profile.voiceSamples}
                onChange={(voiceSamples) => edit({ voiceSamples })}
              />
              <TagInput
                label="Never write about"
                hint="Each ended with Enter or a comma."
                maxTags={20}
                tags={profile.offLimits}
                onChange={(offLimits) => edit({ offLimits })}
              />
            </Folded>
          </div>
        </Card>
        <Card>
          <div className="flex flex-col gap-5">
            <div className="flex flex-col gap-3">
              <Switch
                label="Draft tweets for me"
                hint={describeDrafting(saved.enabled, managedTask !== null)}
                isOn={saved.enabled}
                disabled={isSaving}
                onChange={(enabled) => void saveNow({ enabled })}
              />
              {saved.enabled && <ManagedTaskNote managedTask={managedTask} />}
            </div>
            <Switch
              label="Use tone profile"
              hint={
                hasToneProfile
                  ? 'Drafts follow the way you write.'
                  : 'Generate one under Tone profile first: it tells how you write.'
              }
              isOn={hasToneProfile && saved.useToneProfile}
              disabled={isSaving || !hasToneProfile}
              onChange={(useToneProfile) => void saveNow({ useToneProfile })}
            />
          </div>
        </Card>
      </div>
      <div className="flex flex-col gap-6">
        <Card title="When, and from what">
          <div className="flex flex-col gap-4">
            <div className="grid grid-cols-2 gap-4">
              <Select
                label="How often"
                value={profile.cadence}
                options={CADENCES}
                onChange={(value) => {
                  // Looking the value up gives it the narrow cadence type without a cast.
                  const cadence = CADENCES.find((each) => each.value === value)?.value;
                  // A value that is not in the list changes nothing. The time field below has a
                  // similar guard: clearing it yields an empty string, which is dropped so that
                  // the profile keeps its last time.
                  if (cadence) edit({ cadence });
                }}
              />
              <TextField
                type="time"
                label="At"
                value={profile.scheduleTime}
                onChange={({ target }) => target.value && edit({ scheduleTime: target.value })}
              />
            </div>
            <ChoiceCards
              label="Each draft starts from"
              options={SEEDS}
              value={profile.seedSource}
              onChange={(seedSource) => edit({ seedSource })}
            />
          </div>
        </Card>
      </div>
      <footer className="stays-below col-span-full -mt-3 -mb-8 flex justify-end bg-ground py-3">
        <Button
          look="primary"
          disabled={!isChanged && managedTask !== null && !managedTask.templateStale}
          isBusy={isSaving}
          onClick={saveProfile}
        >
          Save profile
        </Button>
      </footer>
    </div>
  );
}

/** Once it is on and has its task, that tells the rest. The user may have deleted it among the others. */
function describeDrafting(isOn: boolean, hasTask: boolean): string | undefined {
  // Being off is checked first, so a task that still exists does not matter then. The caller
  // passes saved.enabled, so the hint changes only when the switch has been stored.
  if (!isOn) return 'No drafts come by themselves. “Draft one now” writes one all the same.';
  return hasTask ? undefined : 'Begins once you have saved your profile.';
}
