/*
 * Korean wording of a file dialog that opens files, picks folders, saves and creates folders.
 */
import type { FileChooserTexts } from '../en/file-chooser'

/**
 * `replaceQuestion` tells that the name is taken and `replace` words the answer, so change them
 * together.
 */
export const fileChooser: FileChooserTexts = {
  file: '열기',
  folder: '폴더 선택',
  save: '저장',
  cancel: '취소',
  replace: '바꾸기',
  replaceQuestion: '같은 이름의 파일이 이미 있습니다.',
  newFolder: '새 폴더',
  typeFolderName: '먼저 새 폴더의 이름을 입력하세요.',
  up: '상위 폴더',
  name: '이름 또는 경로',
  contents: '폴더 내용',
  fileType: '파일 형식',
  notFound: '파일 또는 폴더를 찾을 수 없습니다.',
  cannotOpen: '이 폴더를 열 수 없습니다.',
  cannotCreate: '폴더를 만들 수 없습니다.',
}
