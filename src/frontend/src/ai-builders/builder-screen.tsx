/*
 * Joins the list of builder sessions with the conversation of the open one, for whichever kind of
 * builder it is given. The open id drives everything: it picks the session from the loaded list
 * and the chat that goes with it. A newly created session passes through openCreated, which leaves
 * the first message as a draft; an effect then sends it once the chat is ready.
 */
import { Hammer } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { keepText } from '#lib/forms/use-form.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { ListDetail } from '#lib/ui/list/list-detail.js';
import { Screen } from '#lib/ui/screen.js';
import { EmptyState } from '#lib/ui/states.js';
import type { BuilderSession } from '#shared/graph/ai-builders.js';
import { BuilderConversation } from './builder-conversation.js';
import type { BuilderKind, ShownTurn } from './builder-kind.js';
import { NewSessionDialog } from './new-session-dialog.js';
import { SessionList, useBuilderSessions } from './session-list.js';
import { nameDraft, useBuilderChat } from './use-builder-chat.js';

type BuilderScreenProps = {
  kind: BuilderKind;
  onBack: () => void;
  /** What the user came for: something new, or the session of this id. */
  start?: 'new' | { sessionId: string };
  /** Buttons of the screen while a session is open. */
  actions?: ReactNode;
  /** Puts something beside the conversation. */
  arrange?: (conversation: ReactNode, session: BuilderSession, turns: ShownTurn[]) => ReactNode;
};

/** Builds programs with the user: sessions at the left, the open one beside them. */
export function BuilderScreen({ kind, onBack, start, actions, arrange }: BuilderScreenProps) {
  // The start is read on the first render alone; a later change of the prop opens nothing.
  const [openId, setOpenId] = useState(typeof start === 'object' ? start.sessionId : null);
  const [isNaming, setIsNaming] = useState(start === 'new');
  /** The session whose first message waits in its box, to go as soon as it can. */
  const [begunId, setBegunId] = useState<string | null>(null);
  const sessions = useBuilderSessions(kind).data?.builders ?? [];
  // Undefined while the list is loading or when the id is no longer in it; the hint then stands in
  // place of the conversation, and the extra buttons are left out.
  const session = sessions.find(({ id }) => id === openId);
  const chat = useBuilderChat(kind, openId);

  // The message may go when the new session is the open one, its turns have come, and nothing else
  // is being sent. Until then the effect does nothing.
  const isReady = openId === begunId && chat.turns.length > 0 && !chat.isBusy;
  useEffect(() => {
    if (!begunId || !isReady) return;
    // Cleared before sending, so that later runs of the effect, as when the chat is idle again, do
    // not send a second time.
    setBegunId(null);
    void chat.send();
  }, [begunId, isReady, chat.send]);

  // The order counts: the list is reloaded first, so that the new session can be found in it, and
  // the draft is stored before the id opens the chat that is to send it.
  const openCreated = async (builderId: string, message: string) => {
    await reloadAnswers(`/api/${kind.path}/list`);
    setIsNaming(false);
    keepText(nameDraft(kind, builderId), message);
    setBegunId(builderId);
    setOpenId(builderId);
  };

  // The key mounts a fresh conversation for each session, so none inherits the scroll position of
  // another.
  const conversation = <BuilderConversation key={openId} kind={kind} chat={chat} />;
  return (
    <Screen
      title={kind.title}
      description={kind.description}
      onBack={onBack}
      backLabel={kind.backLabel}
      actions={session && actions}
      isFilled
    >
      <ListDetail
        name={kind.path}
        label="Builder Sessions"
        startWidth={280}
        openKey={openId}
        onClose={() => setOpenId(null)}
        list={
          <SessionList
            kind={kind}
            openId={openId}
            onOpen={({ id }) => {
              // Choosing a session by hand calls off a first message that still waits; it is not
              // sent later unasked.
              setBegunId(null);
              setOpenId(id);
            }}
            onNew={() => setIsNaming(true)}
            onDeleted={(id) => {
              // The chat lets go of any deleted session, open or not; the screen closes the
              // session only if it was the open one.
              chat.drop(id);
              if (id === openId) setOpenId(null);
            }}
          />
        }
        detail={
          session ? (
            (arrange?.(conversation, session, chat.turns) ?? conversation)
          ) : (
            <EmptyState
              icon={<Hammer />}
              title="Select a builder session or create a new one"
              hint={kind.hint}
            />
          )
        }
      />
      {isNaming && (
        <NewSessionDialog kind={kind} onClose={() => setIsNaming(false)} onCreated={openCreated} />
      )}
    </Screen>
  );
}
