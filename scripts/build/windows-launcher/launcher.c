// Windows starts only real executables, so each of our programs gets a copy of this one under its own name.
// "<name>.launch" beside it holds two lines in UTF-16: the command, and a file beside it to hand to that command.
#include <stdio.h>
#include <wchar.h>
#include <windows.h>

#define LONGEST 32768

static wchar_t self[LONGEST], recipe[LONGEST], line[LONGEST];

static int fail(const char *what) {
  fprintf(stderr, "%s (Windows error %lu)\n", what, GetLastError());
  return 127;
}

// Our own arguments, still quoted as the caller quoted them.
static const wchar_t *arguments(void) {
  const wchar_t *rest = GetCommandLineW();
  for (BOOL quoted = FALSE; *rest && (quoted || *rest != L' '); rest++) quoted ^= *rest == L'"';
  return rest;
}

int main(void) {
  GetModuleFileNameW(NULL, self, LONGEST - 8);
  wcscpy(wcsrchr(self, L'.'), L".launch");
  FILE *file = _wfopen(self, L"rb");
  if (!file) return fail("The launch file is missing");
  fread(recipe, sizeof(wchar_t), LONGEST - 1, file);
  fclose(file);

  wchar_t *beside = wcschr(recipe, L'\n');
  if (!beside) return fail("The launch file is damaged");
  *beside++ = 0;
  *wcsrchr(self, L'\\') = 0;
  int length = *beside ? _snwprintf(line, LONGEST - 1, L"%ls \"%ls\\%ls\"%ls", recipe, self, beside, arguments())
                       : _snwprintf(line, LONGEST - 1, L"%ls%ls", recipe, arguments());
  if (length < 0) return fail("The command line is too long");

  // The job closes when we end, however we end, and takes the program with it.
  JOBOBJECT_EXTENDED_LIMIT_INFORMATION limits = {0};
  limits.BasicLimitInformation.LimitFlags = JOB_OBJECT_LIMIT_KILL_ON_JOB_CLOSE;
  HANDLE job = CreateJobObjectW(NULL, NULL);
  SetInformationJobObject(job, JobObjectExtendedLimitInformation, &limits, sizeof limits);
  AssignProcessToJobObject(job, GetCurrentProcess());

  // Our own start-up record hands on the pipes, also those beyond the usual three.
  STARTUPINFOW startup;
  PROCESS_INFORMATION program;
  GetStartupInfoW(&startup);
  if (!CreateProcessW(NULL, line, NULL, NULL, TRUE, 0, NULL, NULL, &startup, &program)) {
    return fail("The program could not be started");
  }
  DWORD code = 1;
  WaitForSingleObject(program.hProcess, INFINITE);
  GetExitCodeProcess(program.hProcess, &code);
  return (int)code;
}
