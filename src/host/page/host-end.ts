import { coverPage, replacePage } from './text-page';

const title = 'The application has stopped';
const advice = 'Start the application again and open the address that it displays.';

/**
 * When the host has ended, another user of this computer can listen on its port. From now on, the page loads
 * nothing from there, neither after a click nor by itself.
 */
function forbidLoading(): void {
  const policy = document.createElement('meta');
  policy.httpEquiv = 'Content-Security-Policy';
  policy.content = "default-src 'none'; style-src 'unsafe-inline'; img-src data: blob:";
  document.head.append(policy);
}

/**
 * Covers the page, and replaces it with a text as soon as its files are complete.
 * @param completeFiles starts completing the files. Each promise may return a sentence for the user.
 */
export async function endPage(completeFiles: () => readonly Promise<string | undefined>[]): Promise<void> {
  forbidLoading();
  coverPage(title, 'Files are still being saved. Keep this page open until they are complete.');
  const results = await Promise.allSettled(completeFiles());
  const news = results.flatMap((result) => (result.status === 'fulfilled' && result.value) || []);
  replacePage(title, ...news, advice);
}
