import { raise } from '#lib/window/window-events.js';
import type { OverlayStreamEvent, OverlayToolCall } from '#shared/lumora/lumora-chat.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';

/** The tools that change a document which an editor may have open. */
const EDITED_DOCUMENTS: Record<string, 'piece' | 'page' | 'bio'> = {
  update_content_piece: 'piece',
  find_and_replace_in_piece: 'piece',
  replace_section: 'piece',
  update_notebook_page: 'page',
  update_bio: 'bio',
  find_and_replace_in_bio: 'bio',
};

/** These change a part of a page in a moment, for which no editor waits. */
const RETOUCHED_DOCUMENTS: typeof EDITED_DOCUMENTS = {
  find_and_replace_in_notebook_page: 'page',
  replace_notebook_section: 'page',
};

/** Lets the editors know that the assistant writes in their documents, and what she has written. */
export function relayEdits(event: OverlayStreamEvent): void {
  switch (event.type) {
    case 'tool-start': {
      const kind = ownValue(EDITED_DOCUMENTS, event.tool.name);
      const idName = `${kind}Id`;
      if (kind) {
        const document = { [idName]: textOf(event.tool.args[idName]) };
        raise(`kestrelbay:lumora-editing-${kind}`, { ...document, phase: 'start' });
      }
      break;
    }
    case 'tool-result': {
      const kind = ownValue(EDITED_DOCUMENTS, event.tool.name);
      if (kind) raise(`kestrelbay:lumora-editing-${kind}`, { phase: 'done', status: event.status });
      break;
    }
    case 'piece-updated':
      raise('kestrelbay:lumora-updated-piece', { pieceId: event.pieceId, summary: event.summary });
      break;
    case 'page-updated':
      raise('kestrelbay:lumora-updated-page', { pageId: event.pageId, summary: event.summary });
      break;
    case 'bio-updated':
      raise('kestrelbay:lumora-updated-bio', { bioId: event.bioId, summary: event.summary });
  }
}

/** For a tool whose end was told to nobody: an editor that kept the old text would write it over the new one. */
export function relayUnseenEdit({ name, args, status }: OverlayToolCall): void {
  const kind = ownValue(EDITED_DOCUMENTS, name) ?? ownValue(RETOUCHED_DOCUMENTS, name);
  if (!kind) return;
  const idName = `${kind}Id`;
  const document = { [idName]: textOf(args[idName]) };
  raise(`kestrelbay:lumora-editing-${kind}`, {
    phase: 'done',
    status: status === 'success' ? status : 'error',
  });
  raise(`kestrelbay:lumora-updated-${kind}`, { ...document, summary: '' });
}
