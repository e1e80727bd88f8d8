/*
 * Draws the card for imports at night: a switch for the active profile and, while that is on, a
 * checkbox for each project and a button to sync at once. Which projects are ticked comes from the
 * status, not from state kept here, so a tick follows what the status says. The button needs at
 * least one allowed project and no import under way.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { countOf } from '#lib/words/count-of.js';
import type { ClaudeCodeProjects, ClaudeCodeStatus } from '#shared/imports/claude-code-import.js';
import { NightlySwitch } from '../nightly-switch.js';
import { chosenProjects, nameProject, PROJECTS_PATH, STATUS_PATH, syncNow } from './claude-code-imports.js';

/** The projects of which a session is imported each night. */
export function NightlySessions({ status }: { status: ClaudeCodeStatus }) {
  const { activeProfile, ccAutoImportAllowedProfiles, ccImportAllowedProjects: allowed, running } = status;
  const profiles = ccAutoImportAllowedProfiles ?? [];
  // The switch counts per profile: if only “work” is in the list and “home” is active, it is off.
  // Without an active profile it is off too.
  const isOn = activeProfile !== null && profiles.includes(activeProfile);
  // The projects matter only while the switch is on; otherwise no path is given and the checkboxes
  // below are not drawn.
  const { data } = useAnswer<ClaudeCodeProjects>(isOn ? PROJECTS_PATH : null);
  return (
    <Card label="At night">
      <NightlySwitch
        label="Import new sessions at night"
        hint="One longer session each night, of the projects that you choose."
        activeProfile={activeProfile}
        profiles={profiles}
        savePath="/api/claude-code/auto-import-profiles"
        statusPath={STATUS_PATH}
      />
      {isOn && data && (
        <div className="mt-4 flex flex-col gap-3 border-line border-t pt-4">
          {data.projects.map(({ projectDir, sessionCount, totalNew }) => (
            <Checkbox
              key={projectDir}
              label={nameProject(projectDir)}
              hint={`${countOf(sessionCount, 'session')}, ${totalNew.toLocaleString()} not imported yet`}
              isChecked={allowed.includes(projectDir)}
              onChange={(isChosen) => chosenProjects.toggle(projectDir, isChosen)}
            />
          ))}
          <Button className="self-start" disabled={running || allowed.length === 0} onClick={syncNow}>
            Sync now
          </Button>
        </div>
      )}
    </Card>
  );
}
