/*
 * Shows one question with its field, its suggestion button and the ways on from it. What is typed
 * goes straight into the shared profile through changeAnswer, so moving to another question loses
 * nothing and Save works from any of them. Enter in the text field and the Next button both end in
 * goOn, which tidies a list and then moves on or opens the review.
 */
import { useEffect, useRef } from 'react';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import type { GuidedQuestion } from '#shared/profile/guided-profile.js';
import { AnswerLength } from './answer-length.js';
import { cleanRows, toAnswerText } from './guided-answers.js';
import { GuidedListAnswer } from './guided-list-answer.js';
import type { Direction } from './guided-profile-questionnaire.js';
import { SuggestAnswer } from './suggest-answer.js';
import type { GuidedProfile } from './use-guided-profile.js';

/** For an answer of no more letters, a single line will do. */
const SHORT_ANSWER = 120;

type GuidedStepProps = {
  profile: GuidedProfile;
  questions: GuidedQuestion[];
  index: number;
  /**
   * Decides only from which side the question slides in.
   */
  direction: Direction;
  /**
   * The index is not checked on the way: Back is disabled at the first question, and goOn calls
   * onReview at the last.
   */
  onMove: (index: number, direction: Direction) => void;
  onReview: () => void;
  onClose: () => void;
};

/** One question, with all that it takes to answer it and go on. */
export function GuidedStep(props: GuidedStepProps) {
  const { profile, questions, index, direction, onMove, onReview, onClose } = props;
  const { answerOf, changeAnswer, isSaving, save } = profile;
  // The index must lie within the questions. The questionnaire renders this step only when there
  // is at least one.
  const question = questions[index]!;
  const { id, prompt } = question;
  const isOptional = question.tags.includes('optional');
  const isLast = index === questions.length - 1;
  // For the count above the question, which runs within the group: the second of four reads "2 of
  // 4", wherever it stands among all the questions.
  const group = questions.filter((other) => other.group === question.group);

  /** Rows that were left blank end with the visit. */
  const settle = () => {
    const answer = answerOf(id);
    // A text is not an array and stays as it was typed, spaces included.
    if (Array.isArray(answer)) changeAnswer(id, cleanRows(answer));
  };
  // With five questions, index 3 moves on to 4, and index 4 is the last and opens the review.
  const goOn = () => {
    settle();
    if (isLast) onReview();
    else onMove(index + 1, 'next');
  };
  const goBack = () => {
    settle();
    onMove(index - 1, 'prev');
  };
  // Empties the answer, even one that was stored, instead of leaving it as it is. A list question
  // gets an empty text too, so there are no rows left to settle.
  const skip = () => {
    changeAnswer(id, '');
    if (isLast) onReview();
    else onMove(index + 1, 'next');
  };

  // The key makes React build the section anew for each question. Without it the slide would not
  // run again, and the text field would not mount afresh and take the focus.
  return (
    <section
      key={id}
      aria-label={prompt}
      className={classNames(
        'my-auto flex flex-col gap-5 transition duration-100 starting:opacity-0',
        direction === 'next' ? 'starting:translate-x-8' : 'starting:-translate-x-8',
      )}
    >
      <p className="text-ink-faint text-xs tracking-wide">
        <span className="uppercase">{question.group}</span> · {group.indexOf(question) + 1} of {group.length}
        {isOptional && ' · Optional'}
      </p>
      <h2 className="font-semibold text-2xl">{prompt}</h2>
      {question.inputType === 'list' ? (
        <GuidedListAnswer
          question={question}
          answer={answerOf(id)}
          onChange={(rows) => changeAnswer(id, rows)}
          onDone={goOn}
        />
      ) : (
        <TextAnswer
          question={question}
          text={toAnswerText(answerOf(id))}
          onChange={(text) => changeAnswer(id, text)}
          onDone={goOn}
        />
      )}
      <SuggestAnswer question={question} profile={profile} questions={questions} />
      <div className="flex items-center gap-2">
        <Button disabled={index === 0} onClick={goBack}>
          Back
        </Button>
        {isOptional && <Button onClick={skip}>Skip</Button>}
        <Button look="primary" onClick={goOn}>
          {isLast ? 'Review' : 'Next'}
        </Button>
        <Button className="ml-auto" disabled={isSaving} onClick={() => void save()}>
          {isSaving ? 'Saving...' : 'Save'}
        </Button>
        <Button look="quiet" onClick={onClose}>
          Close
        </Button>
      </div>
      <p className="text-ink-faint text-xs">
        Press <span className="text-ink-soft">Enter</span> to continue
      </p>
    </section>
  );
}

type TextAnswerProps = {
  question: GuidedQuestion;
  text: string;
  onChange: (text: string) => void;
  onDone: () => void;
};

/**
 * Holds no text of its own: each change goes up and comes back as the text prop. The field gets
 * one row up to a maxLength of 120 and three from 121 on.
 */
function TextAnswer({ question, text, onChange, onDone }: TextAnswerProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  // Runs once for each mount, which the key on the section brings about at each new question.
  useEffect(() => field.current?.focus(), []);
  return (
    <div className="flex flex-col gap-2">
      <textarea
        ref={field}
        aria-label={question.prompt}
        rows={question.maxLength > SHORT_ANSWER ? 3 : 1}
        value={text}
        placeholder={question.placeholder}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          // Shift with Enter is left to the browser, which makes a line break of it.
          if (event.key !== 'Enter' || event.shiftKey) return;
          // Otherwise the line break would still be typed into the answer that is being left.
          event.preventDefault();
          onDone();
        }}
        className="w-full rounded-md border border-line-strong bg-panel px-4 py-3 text-lg placeholder:text-ink-faint hover:border-ink-faint"
      />
      <div className="flex justify-between gap-4 text-ink-faint text-xs">
        <span>{question.hint}</span>
        <AnswerLength text={text} question={question} />
      </div>
    </div>
  );
}
