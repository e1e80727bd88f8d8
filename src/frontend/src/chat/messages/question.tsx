import { Pencil, RotateCcw, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { linkAddresses } from '#lib/markdown/inline-markdown.js';
import { IconButton } from '#lib/ui/button.js';
import { PassageField } from '#lib/ui/passage-field.js';
import { noteMissingPictures, readableLinks } from '#lib/words/readable-memory.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import { SUBMITTERS_BY_NODE_TYPE } from '../../canvas/actions/submitters.js';
import type { LinearMessage, QuestionMessage } from '../../canvas/transcripts/linear-messages.js';
import { AttachedFile, sizesOf } from './attached-file.js';

export type QuestionActions = {
  /** This and the next begin another branch; what was said stays. */
  onAskAgain: (question: CanvasNode) => void;
  onRewrite: (question: CanvasNode, text: string) => void;
  /** With its answers. */
  onDelete: (question: CanvasNode) => void;
};

type QuestionProps = {
  message: LinearMessage & QuestionMessage;
  node: CanvasNode;
  files: CanvasNode[];
  /** None while an answer arrives. */
  actions?: QuestionActions;
};

/** What the user has said, or an AI in their place, and the files that went along with it. */
export function Question({ message, node, files, actions }: QuestionProps) {
  const [isAsked, setIsAsked] = useState(false);
  const formName = `question/${message.id}`;
  const editor = useEditor({ name: formName, isAsked, onClose: () => setIsAsked(false) });
  if (message.isPressed) return <p className="text-right text-ink-faint text-xs">{message.content}</p>;
  const words = noteMissingPictures(message.content, sizesOf(files));
  const canAsk = actions && message.nodeType in SUBMITTERS_BY_NODE_TYPE;

  async function rewrite(text: string): Promise<void> {
    if (!actions) throw new Error('An answer is arriving. Send this once it is there.');
    actions.onRewrite(node, text);
  }

  if (editor.isOpen) {
    return (
      <div className="ml-auto w-[90%] p-1">
        <PassageField
          name={formName}
          label="Your question in other words"
          start={textOf(node.data.userMessage)}
          saveLabel="Send"
          onSave={rewrite}
          onClose={editor.close}
        />
      </div>
    );
  }
  return (
    <div className="group ml-auto flex max-w-[90%] flex-col items-end gap-1.5">
      {files.map((file) => (
        <AttachedFile key={file.id} file={file} />
      ))}
      {message.author && <p className="text-ink-faint text-xs">{message.author}</p>}
      <div className="flex items-center gap-1">
        {actions && (
          <div className="flex shrink-0 opacity-0 transition-opacity focus-within:opacity-100 group-hover:opacity-100">
            {canAsk && (
              <>
                <IconButton label="Change this question" size="small" onClick={() => setIsAsked(true)}>
                  <Pencil />
                </IconButton>
                <IconButton label="Ask this again" size="small" onClick={() => actions.onAskAgain(node)}>
                  <RotateCcw />
                </IconButton>
              </>
            )}
            <IconButton
              label="Delete this question and its answer"
              size="small"
              onClick={() => actions.onDelete(node)}
            >
              <Trash2 />
            </IconButton>
          </div>
        )}
        <p className="min-w-0 whitespace-pre-wrap break-words rounded-lg bg-raised empty:hidden px-3.5 py-2.5 [unicode-bidi:plaintext]">
          {linkAddresses(readableLinks(words))}
        </p>
      </div>
    </div>
  );
}
