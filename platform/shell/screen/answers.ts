import type { Answer, FromScreen, Question, QuestionName, ToScreen } from '#platform/shell/wire';

export type Answers = { [Name in QuestionName]: (question: Question<Name>) => Promise<Answer<Name>> };

/** Handles a request of the main process. Returns the result, or the reason for a failure. */
export async function answerQuestion(
  { id, name, question }: Extract<ToScreen, { type: 'ask' }>,
  answers: Answers,
): Promise<FromScreen> {
  try {
    const answer = answers[name] as (question: unknown) => Promise<unknown>;
    return { type: 'answer', id, value: await answer(question) };
  } catch (error) {
    return { type: 'refusal', id, reason: error instanceof Error ? error.message : String(error) };
  }
}
