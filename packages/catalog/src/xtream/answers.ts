import { isRecord } from '@qelvo/common';
import { XtreamBrowseError } from '../contracts';
import { asList, asRecord } from '../foundations/values';

/*
 * Xtream servers send errors such as {"error":"Too many requests"} with status 200. An error that is read as
 * an empty list would empty the library.
 */

const unexpectedMessage = 'The server did not answer with a list.';

/**
 * True for an empty answer. Xtream servers are written in PHP, which may send null, false, [] or {} instead
 * of an empty list.
 */
const isNothing = (answer: unknown) =>
  !answer || (typeof answer === 'object' && Object.keys(answer).length === 0);

const createFailure = (answer: unknown) =>
  new XtreamBrowseError('bad_response', unexpectedMessage, {
    isAccount: isRecord(asRecord(answer).user_info),
  });

export function readListAnswer(answer: unknown): readonly unknown[] {
  if (!Array.isArray(answer) && !isNothing(answer)) throw createFailure(answer);
  return asList(answer);
}

export function readSeriesAnswer(answer: unknown): unknown {
  const isSeries = ['episodes', 'info', 'seasons'].some((field) => field in asRecord(answer));
  if (!isSeries && !isNothing(answer)) throw createFailure(answer);
  return answer;
}

/**
 * True if the server sent data about the account instead of a list. Older Xtream servers do this for actions
 * that they don't know.
 */
export const isAccountAnswer = (error: unknown): boolean =>
  error instanceof XtreamBrowseError && asRecord(error.details).isAccount === true;
