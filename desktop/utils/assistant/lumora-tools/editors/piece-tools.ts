/*
 * Builds the tools with which the assistant reads a piece of writing and changes its draft as a
 * whole, by passage or by section. Each editing tool supplies no more than a transform from the
 * old draft to the new one; writePieceWithCheckpoint runs it inside the update of the piece, keeps
 * the old draft in the history and announces the change afterwards. Reads and edits note in
 * knownPieces what the model has seen, and the full rewrite consults it before it replaces
 * anything. Failures reach the model as ToolErrors.
 */
import { systemClock } from '#base/clock/clock.js';
import { cutText, shortenText } from '#shared/texts/cut-text.js';
import { errorMessage, isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { describeParameters, text } from '../../../tools/catalogue/parameters.js';
import { addHistoryEntry, createCheckpoint, replaceDraft } from '../../../writing/pieces/draft-history.js';
import { openWritingFiles } from '../../../writing/pieces/writing-files.js';
import { ToolError } from '../tool-error.js';
import type { ToolFamily, ToolTurn } from '../tool-types.js';
import { createKnownTexts } from './known-texts.js';
import { readPassage, replacePassage } from './replace-passage.js';
import { replaceSection } from './replace-section.js';
import { readSection } from './section.js';

/**
 * The clock and reloadAnswers follow the second parameter of openWritingFiles, so a change of its
 * options changes this type too.
 */
type PieceServices = { getProfileDir(): string } & Parameters<typeof openWritingFiles>[1];

/**
 * The tool name ends up in the event, the history entry and the fallback summary.
 */
type Edit = {
  tool: string;
  /** Makes the new draft of the present one. */
  transform(draft: string): string;
};

/**
 * Decides two things that must agree: how much of a draft the model is shown, and whether the read
 * counts as a whole one.
 */
const MAX_DRAFT_LENGTH = 40_000;
/**
 * Holds for the summary and for the checkpoint label that is built from it.
 */
const MAX_SUMMARY_LENGTH = 200;

/**
 * replacePassage quotes the name and the advice when the passage is not there.
 */
const CURRENT_DRAFT = {
  name: 'current draft',
  advice:
    'Re-read the piece via read_content_piece and check whitespace + punctuation; the match is byte-sensitive.',
};

const pieceId = text(
  "Exactly the `piece.id` of the view context: never make one up, and use no other piece's",
);
const summary = text("A short caption of the edit, for the user's revision history. Recommended");

/** The assistant reads and edits the blog post or press release that is open in the writing studio. */
export function createPieceTools({
  getProfileDir,
  clock = systemClock,
  reloadAnswers,
}: PieceServices): ToolFamily {
  // One store for the whole family, so that a read in one tool counts for a later rewrite in
  // another.
  const knownPieces = createKnownTexts({
    name: 'piece',
    readTool: 'read_content_piece',
    partTools: 'find_and_replace_in_piece or replace_section',
  });

  async function readContentPiece(args: JsonRecord, turn: ToolTurn) {
    const id = readPieceId(args);
    const files = openFiles();
    // Both reads sit in one function so that a single catch covers them. The piece is set last and
    // wins over a field of that name from the inspection.
    const read = async () => ({ ...(await files.inspectPiece(id)), piece: await files.readPiece(id) });
    const { piece, state } = await read().catch((error: unknown) => {
      throw new ToolError(`Failed to read piece: ${errorMessage(error)}`);
    });
    // Asked before the check for a missing piece, so that a damaged file is not reported as one
    // that does not exist.
    if (state === 'lost') throw new ToolError('Failed to read piece: its file is damaged');
    if (!piece) throw new ToolError(`Piece not found: ${id}`);
    const draft = textOf(piece.draft);
    // A draft of exactly 40,000 characters is still shown whole. One character more and it is cut,
    // and null is noted in place of the draft.
    const isWhole = draft.length <= MAX_DRAFT_LENGTH;
    return { ...knownPieces.note(turn, id, isWhole ? draft : null), ...describePiece(piece) };
  }

  /** The draft before the edit stays in the revision history, from where the user can bring it back. */
  async function writePieceWithCheckpoint(args: JsonRecord, turn: ToolTurn, { tool, transform }: Edit) {
    // Checked before any file is opened, so a malformed id ends the call at once.
    const id = readPieceId(args);
    // Without a usable summary the tool names itself, as in "Lumora edit (replace_section)".
    const summary = cutText(textOf(args.summary), MAX_SUMMARY_LENGTH).trim() || `Lumora edit (${tool})`;
    // The words in front add 21 characters, so a summary of 200 would give a label of 221; hence
    // the second cut.
    const label = cutText(`Before Lumora edit — ${summary}`, MAX_SUMMARY_LENGTH);
    // Lengths and drafts are filled within the callback below and read after the write, for the
    // event, the note and the answer.
    const lengths = { previousDraftLength: 0, newDraftLength: 0 };
    const drafts = { before: '', after: '' };
    try {
      // The transform works on the draft that the update hands over, not on one read earlier, so
      // that text written since the model's last read is taken into account.
      const written = await openFiles().updatePiece(id, (piece) => {
        const inputDraft = textOf(piece.draft);
        const draft = transform(inputDraft);
        // A blank result is refused for all three tools, also when a passage that made up the
        // entire draft is replaced by nothing.
        if (!draft.trim()) throw new ToolError('Transform produced empty or invalid draft.');
        // Without this, replacing a passage by itself would add a checkpoint to the history though
        // nothing had changed.
        if (draft === inputDraft) {
          throw new ToolError('Transform produced an identical draft — nothing to write.');
        }
        Object.assign(drafts, { before: inputDraft, after: draft });
        Object.assign(lengths, { previousDraftLength: inputDraft.length, newDraftLength: draft.length });
        // Made from inputDraft, the text before the edit, which is what the user goes back to.
        const checkpoint = createCheckpoint(inputDraft, { label, now: clock.now() });
        // The origin comes after the spread, so it wins over fields of the same name in the
        // checkpoint.
        addHistoryEntry(piece, { ...checkpoint, source: 'lumora-global', sourceTool: tool });
        replaceDraft(piece, draft);
      });
      // An update that yields nothing means that there was no such piece.
      if (!written) throw new ToolError(`Piece not found: ${id}`);
    } catch (error) {
      // Errors of the transform, such as a passage that occurs twice, come through here and must
      // keep their wording, since they tell the model what to do next.
      if (error instanceof ToolError) throw error;
      throw new ToolError(`Failed to update piece: ${errorMessage(error)}`);
    }
    // Reached only when the update has succeeded, so a refused edit sends no event.
    turn.writeEvent({ type: 'piece-updated', pieceId: id, summary, ...lengths, tool });
    const version = knownPieces.noteEdit(turn, id, drafts);
    return { ...version, success: true, pieceId: id, summary, ...lengths, checkpointAdded: true };
  }

  // Runs anew for each call, so the directory is asked for each time and not fixed when the tools
  // are created. A throw from getProfileDir or from the opening ends in the same message.
  function openFiles() {
    try {
      return openWritingFiles(getProfileDir(), { clock, reloadAnswers });
    } catch {
      throw new ToolError('No active profile directory available.');
    }
  }

  return {
    view: 'contentWriting',
    place: 'Content Writing',
    runsAnywhere: true,
    tools: [
      {
        name: 'read_content_piece',
        description:
          'Reads the piece that the user is writing, a blog post or press release: its title, kind, brief and live draft, and what the last finalising made. Read it again more often than seems needed: after the user mentions any edit, before you give substantial feedback late in a conversation, and whenever `piece.updatedAt` in the view context is newer than your last read. Repeated calls are correct use.',
        parameters: describeParameters({ pieceId }, ['pieceId']),
        needsYes: false,
        run: readContentPiece,
      },
      {
        name: 'update_content_piece',
        description:
          'Replaces the whole draft. Call it only when the user explicitly asks you to apply, edit or rewrite; never infer that from a question such as "what do you think?". Give the complete draft, with the unchanged parts word for word. The draft before it is kept, so that the user can go back. Bullet summary, FAQ and schemas are not made anew: the user finalises again for that. Afterwards confirm briefly what changed. For narrow changes use `find_and_replace_in_piece` or `replace_section`.',
        parameters: describeParameters(
          {
            pieceId,
            newDraft: text(
              'The complete new draft, which replaces the old one in full: Markdown for blog posts, HTML or Markdown for press releases',
            ),
            summary,
          },
          ['pieceId', 'newDraft'],
        ),
        needsYes: false,
        // A blank draft is refused here, before the piece is opened.
        run(args, turn) {
          const newDraft = textOf(args.newDraft);
          if (!newDraft.trim()) throw new ToolError('newDraft is required and must be a non-empty string.');
          return writePieceWithCheckpoint(args, turn, {
            tool: 'update_content_piece',
            transform(draft) {
              // The check runs inside the update, against the very draft that is about to be
              // replaced. A throw here comes before the checkpoint and the new draft are set.
              knownPieces.require(turn, readPieceId(args), draft);
              return newDraft;
            },
          });
        },
      },
      {
        name: 'find_and_replace_in_piece',
        description:
          'Replaces one exact passage of the draft, for small edits that the user has approved. The passage must occur exactly once. When you are told that it occurs several times or not at all, read the piece with `read_content_piece` and take in more of the text around it. The draft before it is kept. For changes all over the draft use `update_content_piece`.',
        parameters: describeParameters(
          {
            pieceId,
            find: text(
              'The exact text, also in its blanks and punctuation, with so much around it that it is unique',
            ),
            replace: text('What stands there afterwards, shorter or longer'),
            summary,
          },
          ['pieceId', 'find', 'replace'],
        ),
        needsYes: false,
        run(args, turn) {
          // Faulty arguments end the call before the piece is touched.
          const passage = readPassage(args);
          return writePieceWithCheckpoint(args, turn, {
            tool: 'find_and_replace_in_piece',
            transform: (draft) => replacePassage(draft, passage, CURRENT_DRAFT),
          });
        },
      },
      {
        name: 'replace_section',
        description:
          'Replaces all that follows a heading of the draft, up to the next heading of the same or a higher level. The heading and the other sections stay. The draft before it is kept. For tiny edits use `find_and_replace_in_piece`.',
        parameters: describeParameters(
          {
            pieceId,
            heading: text('The exact line of the heading with its leading hashes, as it stands in the draft'),
            newContent: text(
              "What the section says from now on, in the piece's own markup, without the heading",
            ),
            summary,
          },
          ['pieceId', 'heading', 'newContent'],
        ),
        needsYes: false,
        run(args, turn) {
          const section = readSection(args);
          return writePieceWithCheckpoint(args, turn, {
            tool: 'replace_section',
            // No advice is passed, so the errors of replaceSection speak of the draft and its
            // tools. For "## Plans" the replaced part runs to the next line with one or two
            // hashes, and a "### Costs" below it goes too.
            transform: (draft) => replaceSection(draft, section),
          });
        },
      },
    ],
  };
}

function readPieceId({ pieceId }: JsonRecord): string {
  const id = textOf(pieceId);
  // After "piece_" come letters, digits, underscores and hyphens alone: "piece_17_ab" passes,
  // while an id with a slash, a dot or a blank fails.
  if (!/^piece_[\w-]+$/.test(id)) {
    throw new ToolError('Invalid pieceId — expected format piece_<timestamp>_<random>.');
  }
  return id;
}

/** Without the history and the texts of the sources, which would fill the model's context. */
function describePiece(piece: JsonRecord) {
  // draftLength below is the length of this full text, also when the draft in the answer has been
  // shortened.
  const draft = textOf(piece.draft);
  const cut = `\n\n[…draft truncated for tool-result size; full draft is ${draft.length} chars]`;
  return {
    id: piece.id,
    title: textOf(piece.title),
    writingType: textOf(piece.writingType) || 'blog',
    targetKeyword: textOf(piece.targetKeyword) || null,
    relatedKeywords: listOf(piece.relatedKeywords),
    brief: piece.brief ?? '',
    sourceCount: listOf(piece.sources).length,
    draftLength: draft.length,
    draft: shortenText(draft, MAX_DRAFT_LENGTH, cut),
    finalize: isRecord(piece.finalizeOutput) ? describeFinalizing(piece.finalizeOutput) : null,
    createdAt: piece.createdAt,
    updatedAt: piece.updatedAt,
  };
}

/**
 * Lists and schemas are reduced to counts and flags, which tell the model that they exist without
 * filling its context.
 */
function describeFinalizing(output: JsonRecord) {
  return {
    ranAt: output.ranAt ?? output.finalizedAt ?? null,
    metaDescription: output.metaDescription ?? null,
    bulletCount: listOf(output.bulletSummary).length,
    faqCount: listOf(output.faqs).length,
    hasSchema: Boolean(output.schema),
    hasFaqSchema: Boolean(output.faqSchema),
    assessment: textOf(output.assessment) || null,
  };
}
