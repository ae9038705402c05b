import type { App } from 'vue';

/** Vue's name for it in development, and its number in the finished application. */
const eventHandler = /event handler|#runtime-[56]$/;

/** Vue keeps errors of components to itself; the logger hears of them as of all others. */
export function reportComponentErrors(app: App): void {
  app.config.errorHandler = (error, _component, info) => {
    if (eventHandler.test(info)) void Promise.reject(error);
    else reportError(error);
  };
}
