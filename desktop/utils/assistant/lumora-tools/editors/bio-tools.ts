/*
 * Lets the model read the open bio, rewrite its draft or replace one passage in it. Both edits run
 * through `writeBioWithHistory`, which changes the stored bio, adds a refinement and tells the
 * screen by an event; they differ only in their `transform`. `knownBios` ties reading to writing:
 * a read notes the version of the draft, and a rewrite is let through only if that version still
 * stands. A passage edit needs no earlier read, as it must match the present text.
 */
import { type Clock, systemClock } from '#base/clock/clock.js';
import { countWords } from '#shared/texts/count-words.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { createRefinement, isSafeBioId } from '../../../profile/bios/bio-record.js';
import { createBioStore } from '../../../profile/bios/bio-store.js';
import { Refusal } from '../../../system/http/refusal.js';
import { describeParameters, text } from '../../../tools/catalogue/parameters.js';
import { ToolError } from '../tool-error.js';
import type { ToolFamily, ToolTurn } from '../tool-types.js';
import { createKnownTexts } from './known-texts.js';
import { readPassage, replacePassage } from './replace-passage.js';

/**
 * Taken from the parameter of `createBioStore`, so that whatever the store needs is asked of the
 * caller here, too.
 */
type BioServices = Parameters<typeof createBioStore>[0] & { clock?: Clock };

type Edit = {
  tool: string;
  /** Makes the new draft of the present one. */
  transform(draft: string): string;
};

const SHOWN_REFINEMENTS = 5;

/**
 * Words for `replacePassage`, which uses them when a passage cannot be replaced.
 */
const CURRENT_DRAFT = {
  name: 'current draft',
  advice: 'Re-read the bio via read_bio and check whitespace + punctuation; the match is byte-sensitive.',
};

const bioId = text('The id of the bio that is open, as the `bio` of the view context tells it');
const summary = text("A short caption of the edit, for the bio's history of refinements. Recommended");

/** The assistant reads and edits the bio that is open. */
export function createBioTools({ clock = systemClock, ...services }: BioServices): ToolFamily {
  const bios = createBioStore({ clock, ...services });
  const knownBios = createKnownTexts({
    name: 'bio',
    readTool: 'read_bio',
    partTools: 'find_and_replace_in_bio',
  });

  // The version from `note` must be spread first: `known-texts.ts` finds it in earlier answers
  // only where the JSON begins with it. Of the refinements, only time and instruction are passed
  // on, without the texts before and after.
  async function readBio(args: JsonRecord, turn: ToolTurn) {
    const id = readBioId(args);
    const bio = await bios.readBio(id).catch(() => {
      throw new ToolError(`Bio not found: ${id}`);
    });
    const { title, preset, perspective, directive, sources, draft, updatedAt, refinementHistory } = bio;
    return {
      ...knownBios.note(turn, id, draft),
      bioId: bio.id,
      title,
      preset,
      perspective,
      directive,
      sources,
      draft,
      draftWordCount: countWords(draft),
      updatedAt,
      recentRefinements: refinementHistory
        .slice(-SHOWN_REFINEMENTS)
        .map(({ timestamp, instruction }) => ({ timestamp, instruction })),
    };
  }

  // Throws a `ToolError` for whatever goes wrong. The event and the noted version come after the
  // awaited change, so a refused edit leaves neither.
  async function writeBioWithHistory(args: JsonRecord, turn: ToolTurn, { tool, transform }: Edit) {
    const id = readBioId(args);
    const summary = textOf(args.summary);
    // Filled in by the callback below, since the lengths are known only once the stored draft is
    // at hand. The same object feeds the event and the answer.
    const told = { bioId: id, summary: summary || '(no summary)', previousDraftLength: 0, newDraftLength: 0 };
    const draft = { before: '', after: '' };
    try {
      await bios.changeBio(id, (bio) => {
        // The draft is taken from the bio that the store hands over at the time of writing, not
        // from an earlier read, so `transform` works on the text that it replaces.
        const before = bio.draft;
        const after = transform(before);
        // Also catches a passage edit that deletes all there is: 'a' replaced by '' would leave an
        // empty bio.
        if (!after.trim()) {
          throw new ToolError('New draft would be empty. Refusing to overwrite the bio with empty content.');
        }
        Object.assign(draft, { before, after });
        Object.assign(told, { previousDraftLength: before.length, newDraftLength: after.length });
        const refinement = createRefinement(
          { instruction: `[${tool}] ${summary || '(no summary provided)'}`, before, after },
          clock.now(),
        );
        bio.draft = after;
        // New entries go to the end, which is why `readBio` takes the last ones of the list as the
        // recent ones.
        bio.refinementHistory.push(refinement);
      });
    } catch (error) {
      // Errors from `transform` already carry advice for the model and pass unchanged. A `Refusal`
      // is told as a missing bio, and the rest gets a general message without its details.
      if (error instanceof ToolError) throw error;
      throw new ToolError(error instanceof Refusal ? `Bio not found: ${id}` : 'Failed to write bio file.');
    }
    turn.writeEvent({ type: 'bio-updated', ...told, tool });
    // `noteEdit` gives a version only if the model knew the draft before, or that draft was blank.
    // After a passage edit on an unread bio, a full rewrite therefore still needs a read.
    return { ...knownBios.noteEdit(turn, id, draft), success: true, ...told };
  }

  return {
    view: 'bio',
    place: 'Bio',
    runsAnywhere: true,
    tools: [
      {
        name: 'read_bio',
        description:
          'Reads the bio that is open: its title, preset, perspective, directive, sources and draft, the number of its words, and what was lately asked of it. Read it again before you give feedback or edit it.',
        parameters: describeParameters({ bioId }, ['bioId']),
        needsYes: false,
        run: readBio,
      },
      {
        name: 'update_bio',
        description:
          'Replaces the whole draft of the bio. Call it only when the user explicitly wants a rewrite; for small edits use `find_and_replace_in_bio`. The draft before it is kept in the history.',
        parameters: describeParameters(
          { bioId, newDraft: text('The complete new draft, which must not be empty'), summary },
          ['bioId', 'newDraft'],
        ),
        needsYes: false,
        run(args, turn) {
          const newDraft = textOf(args.newDraft);
          if (!newDraft.trim()) throw new ToolError('newDraft is required and must be a non-empty string.');
          return writeBioWithHistory(args, turn, {
            tool: 'update_bio',
            transform(draft) {
              // Checked inside the change, against the stored draft, so words that the user added
              // since the last read stop the rewrite.
              knownBios.require(turn, readBioId(args), draft);
              return newDraft;
            },
          });
        },
      },
      {
        name: 'find_and_replace_in_bio',
        description:
          'Replaces one exact passage of the bio, for small edits that the user has approved. The passage must occur exactly once: when you are told otherwise, read the bio with `read_bio` and take in more of the text around it.',
        parameters: describeParameters(
          {
            bioId,
            find: text('The exact text, with so much around it that it is unique'),
            replace: text('What stands there afterwards; an empty text deletes the passage'),
            summary,
          },
          ['bioId', 'find', 'replace'],
        ),
        needsYes: false,
        run(args, turn) {
          // Read before the bio is opened, so an error in the arguments ends the call without any
          // change begun.
          const passage = readPassage(args);
          return writeBioWithHistory(args, turn, {
            tool: 'find_and_replace_in_bio',
            transform: (draft) => replacePassage(draft, passage, CURRENT_DRAFT),
          });
        },
      },
    ],
  };
}

function readBioId({ bioId }: JsonRecord): string {
  // Comes before every access to the store, and narrows the unknown argument to a string.
  if (isSafeBioId(bioId)) return bioId;
  throw new ToolError('Invalid bioId — expected format bio_<timestamp>_<random>.');
}
