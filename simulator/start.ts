import { serve } from "./server";
import { watchFiles } from "./watch";

const port = Number(process.env.PORT ?? 8080);
try {
  await serve(port);
  watchFiles();
  console.log(`The simulator is at http://localhost:${port}/ (Ctrl+C ends it). Changes show by themselves.`);
} catch (error) {
  console.error(`The simulator can't use port ${port}: ${(error as Error).message}. Set PORT to another one.`);
  process.exitCode = 1;
}
