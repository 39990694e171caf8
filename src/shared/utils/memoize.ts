/** The same function, but it works out each answer only once: when it is first asked for. */
export function memoize<Question = void, Answer = unknown>(
  answer: (question: Question) => Answer,
): (question: Question) => Answer {
  const answers = new Map<Question, Answer>()
  return (question) => {
    if (!answers.has(question)) answers.set(question, answer(question))
    return answers.get(question) as Answer
  }
}
