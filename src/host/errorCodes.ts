import { publish } from "../core/root";

/** Error codes of the server, as they arrive: signed 32-bit numbers. */
export const EnumWebAPIErrorCodes = publish("zorvquib.EnumWebAPIErrorCodes", {
  BRASK_INBOX_MSG_NOT_FOUND: -2147468986,
  POOL_OBJECT_NOT_FOUND_BY_ID: -2147467398,
  DOCDATA_PREPARE_TASK_REPORT_INCOMP: -2147466604,
  BRASK_CUBE_NOT_PUBLISHED: -2147072488,
  AUTHEN_E_LOGIN_FAIL_EXPIRED_PWD: -2147216963,
  AUTHEN_E_LOGIN_FAILED_NEW_PASSWORD_REQD: -2147216960,
  AUTHEN_E_LOGIN_FAIL: -2147216959,
  /** The session is gone, or the user is. */
  E_BRASK_USERMGR_USER_NOTFOUND: -2147209051,
  BRASK_SERVER_NOT_FOUND: -2147206923,
  DFC_QRYENG_RES_TRUNC: -2147205488,
  BRASK_ADDUSERJOB_ERROR: -2147209185,
  /** Never sent; callers use it for "any code". */
  E_UNUSED: 0xffffffff,
} as const);
