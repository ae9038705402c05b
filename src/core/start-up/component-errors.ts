import type { App } from 'vue';

/** Vue's name for such an error in development, and its number in the built application. */
const eventHandler = /event handler|#runtime-[56]$/;

/** Vue catches the errors of components. This passes them to the logger, like all other errors. */
export function reportComponentErrors(app: App): void {
  app.config.errorHandler = (error, _component, info) => {
    if (eventHandler.test(info)) void Promise.reject(error);
    else reportError(error);
  };
}
