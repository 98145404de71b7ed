// What operating systems leave in folders. The names are compared as they stand, case included.

export const IGNORE_MACOS_FILES = [
  '__MACOSX',
  '.DS_Store',
  '.AppleDouble',
  '.Spotlight-V100',
  '.TemporaryItems',
  '.Trashes',
  '.VolumeIcon.icns',
  '.com.apple.timemachine.donotpresent',
  '.fseventsd',
  '.metadata_never_index',
]

export const IGNORE_WINDOWS_FILES = [
  '$RECYCLE.BIN',
  'System Volume Information',
  '$EA_DIR',
  '$Recycle.Bin',
  '$WINDOWS.~BT',
  '$WINDOWS.~WS',
  'Thumbs.db',
  'desktop.ini',
  'hiberfil.sys',
  'pagefile.sys',
  'swapfile.sys',
]
