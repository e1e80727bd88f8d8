/*
 * Lets clients read, change and prune the profile that tells assistants how the user works. Each
 * route finds out from the request whose profile is meant. Those that write hand over a function
 * from the stored profile to the new one, so a change builds on what is stored and not on a copy
 * the client read earlier. Once the update is done, they note it with recordChange.
 */
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type { Observation, WorkingProfile, WorkingProfileAnswer } from '#shared/agents/agent-records.js';
import { tellFields } from '#shared/texts/tell-fields.js';
import { toLine } from '#shared/texts/to-line.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { createCollaboration } from '../utils/agents/collaboration/collaboration.js';
import { mergeFields, ownFields, withoutEntry } from '../utils/agents/collaboration/merge-fields.js';
import { forUserOnly } from '../utils/system/http/for-user-only.js';
import { Refusal } from '../utils/system/http/refusal.js';
import { resolveActiveProfileId } from '../utils/system/profiles/partnerships.js';
import { findRefusalForProgram } from '../utils/tools/consent/program-consent.js';

type CollaborationContext = Pick<
  RouteContext,
  | 'settingsManager'
  | 'memoryManager'
  | 'activeProfileId'
  | 'notebookManager'
  | 'recordChange'
  | 'clock'
  | 'userConsent'
>;

/**
 * The oldest give way: with 200 stored, one new observation pushes out the first in the list.
 */
const MAX_OBSERVATIONS = 200;

export function createCollaborationRoutes(context: CollaborationContext) {
  const { recordChange, clock = systemClock } = context;
  const collaboration = createCollaboration(context);
  // An imported session has its session id as conversation id, so deleted conversations can be
  // handed on as sessions to forget. No request is at hand here to name a profile, so the active
  // one is meant.
  context.memoryManager.onDeleted(({ conversations }) =>
    collaboration.forgetSessions(context.activeProfileId, conversations),
  );
  const router = Router();

  router.get('/collaboration-profile', async (req, res) => {
    const profile = await collaboration.read(resolveActiveProfileId(req, context));
    res.json({ profile } satisfies WorkingProfileAnswer);
  });

  router.post('/collaboration-profile/update', async (req, res) => {
    const { fields, _replaceObservations: addsObservations } = recordOf(req.body);
    // The type of null is also "object", hence the second test.
    if (typeof fields !== 'object' || !fields) throw new Refusal(400, 'Missing fields object');
    const given = ownFields(fields);
    // Observations are merged only if the flag is exactly true. Otherwise they are dropped from
    // the update, and those gathered over time stay as they are.
    const merged = given.filter(([name]) => name !== 'observations' || addsObservations === true);
    // Built from the merged fields and not from all that were given, so that the user is asked
    // about what would be written.
    const needsYes = () => ({
      title: 'Change what assistants are told of how you work?',
      message: `Every later session of theirs begins with it:\n\n${tellFields(Object.fromEntries(merged))}`,
      confirmLabel: 'Change it',
    });
    // Asked before the update, so that a refusal leaves the stored profile untouched.
    const refusal = await findRefusalForProgram(context.userConsent, needsYes, {}, undefined);
    if (refusal) throw new Refusal(403, refusal);
    const profile = await collaboration.update(resolveActiveProfileId(req, context), (stored) =>
      mergeFields(stored, merged),
    );
    const updatedFields = given.map(([name]) => name);
    recordChange('collaboration', `Updated: ${updatedFields.join(', ')}`);
    res.json({ success: true, updatedFields, profile });
  });

  router.post('/collaboration-profile/observe', async (req, res) => {
    const body = recordOf(req.body);
    if (!body.observation) throw new Refusal(400, 'Missing observation');
    // The source in the body counts only if the request has no actor; with one, it is marked as
    // "mcp-agent" whatever the body says. A note that is not text is kept as JSON, so that notes
    // can be compared and shown as text. The session and the folder are left out when empty, not
    // stored as empty texts.
    const observation: Observation = {
      timestamp: new Date(clock.now()).toISOString(),
      category: textOf(body.category) || 'general',
      note: typeof body.observation === 'string' ? body.observation : JSON.stringify(body.observation),
      source: req.kestrelbayActor ? 'mcp-agent' : textOf(body.source) || 'user',
      ...(textOf(body.sessionId) && { sessionId: textOf(body.sessionId) }),
      ...(textOf(body.folder) && { folder: textOf(body.folder) }),
    };
    // An observation made again loses its old entry and goes to the end with a new time, so it is
    // stored once and is the last to be cut off. The cut comes after the new one is added, so the
    // limit holds for the list as stored.
    const { observations } = await collaboration.update(resolveActiveProfileId(req, context), (stored) => ({
      ...stored,
      observations: [...without(stored.observations, observation.note), observation].slice(-MAX_OBSERVATIONS),
    }));
    recordChange('collaboration', `Observation: ${observation.category}`);
    res.json({ success: true, observationCount: observations?.length });
  });

  // An item of a list is named by what it says, an entry by its name.
  router.post('/collaboration-profile/forget', forUserOnly, async (req, res) => {
    const { part, item } = recordOf(req.body);
    const name = textOf(part);
    // The item is passed on as it came, whatever its type, since what it has to match depends on
    // the part.
    const profile = await collaboration.update(resolveActiveProfileId(req, context), (stored) =>
      withoutEntry(stored, name, item),
    );
    recordChange('collaboration', `Removed from: ${name}`);
    res.json({ profile } satisfies WorkingProfileAnswer);
  });

  return router;
}

/** Assistants find out the same in each session, and it would crowd out all else. */
function without(observations: WorkingProfile['observations'], note: string): unknown[] {
  // Both sides are brought to one line and to small letters, so "Asks first" replaces "asks first"
  // and does not stand beside it.
  const known = toLine(note).toLowerCase();
  return listOf(observations).filter((each) => toLine(textOf(recordOf(each).note)).toLowerCase() !== known);
}
