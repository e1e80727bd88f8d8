import type { QuotationItem } from '#shared/writing/writing.js';
import type { InterviewQuestion } from '#shared/writing/writing-requests.js';
import { newQuotation } from '../quotations/new-quotation.js';

export type Speaker = { name: string; role: string };

/** A question with what the user has made of it. An empty name or role stands for that of the whole interview. */
export type AskedQuestion = InterviewQuestion & { answer: string; isSkipped: boolean; speaker: Speaker };

export function isAnswered({ answer, isSkipped }: AskedQuestion): boolean {
  return !isSkipped && answer.trim() !== '';
}

/** New questions with the answers to those that stood in their places. Answers without a new question keep their own. */
export function replaceQuestions(next: InterviewQuestion[], before: AskedQuestion[] = []): AskedQuestion[] {
  const asked = next.map(({ id, text }, position) => {
    const { answer = '', isSkipped = false, speaker = { name: '', role: '' } } = before[position] ?? {};
    return { id, text, answer, isSkipped, speaker };
  });
  return [...asked, ...before.slice(next.length).filter(isAnswered)];
}

export function buildQuotationsFromAnswers(questions: AskedQuestion[], speaker: Speaker): QuotationItem[] {
  return questions.filter(isAnswered).map((question, position) =>
    newQuotation(question.answer.trim(), position, {
      speakerName: question.speaker.name.trim() || speaker.name.trim(),
      speakerRole: question.speaker.role.trim() || speaker.role.trim(),
      questionContext: question.text,
    }),
  );
}
