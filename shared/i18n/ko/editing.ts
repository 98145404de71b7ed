/*
 * Korean labels for a text editor's formatting controls: headings, inline marks, blocks, links and
 * images.
 */
import type { Translated } from '../locale-module'

/**
 * Code has two labels: `format.code` is the inline mark and `block.code` a whole block, "코드 블록",
 * so keep them distinct.
 */
export const editing: Translated<'editing'> = {
  toolbar: '서식',
  style: { heading1: '큰 제목', heading2: '중간 제목', heading3: '작은 제목' },
  format: {
    bold: '굵게',
    italic: '기울임꼴',
    underline: '밑줄',
    strike: '취소선',
    code: '코드',
    clear: '서식 지우기',
  },
  block: {
    bulletList: '글머리 기호 목록',
    orderedList: '번호 매기기 목록',
    quote: '인용문',
    code: '코드 블록',
    divider: '구분선',
  },
  link: {
    add: '링크 추가',
    address: '웹 또는 메일 주소',
    invalid: '웹 또는 메일 주소가 아닙니다.',
    open: '링크 열기',
    edit: '주소 변경',
    remove: '링크 제거',
  },
  image: {
    add: '이미지 추가',
    label: '이미지',
    filter: '이미지',
    remove: '이미지 제거',
    unreadable: '이 이미지를 읽을 수 없습니다.',
  },
}
