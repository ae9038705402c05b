export * from './answer-end';
export * from './bytes';
export * from './errors';
export * from './time';
