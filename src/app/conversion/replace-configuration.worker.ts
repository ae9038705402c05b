import { replaceConfiguration } from '../../conversion/page-side';
import { serveWorker } from '../../core/workers';

serveWorker(replaceConfiguration);
