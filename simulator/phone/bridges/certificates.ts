/** The device's certificate, which a server gives for a name and the code of a letter, and those that the app trusts. */
import type { MobileApp } from "../../../src/core/bridges";
import type { Phone } from "../Phone";
import { nothing } from "./nothing";

/**
 * Keeps the owner's name as the whole state of the device's certificate: a certificate exists
 * while the name isn't empty. The page gets the fields to ask for, sends them back filled in, and
 * the details then show the name until it is deleted. Details, fields and results travel as JSON
 * texts.
 */
const CODE = "1815";

export function certificates({ settings }: Phone) {
  let owner = "";

  return {
    hasCertificate: () => !!owner,
    deleteCertificate() {
      owner = "";
    },
    getCertificateDetails: () =>
      JSON.stringify({
        prs: {
          pr: [
            { n: "Owner", v: owner },
            { n: "issr_n", v: "Sample Reports Inc." },
            { n: "edat", v: "12/31/2030" },
          ],
        },
      }),
    getTrustedCertificates: () =>
      JSON.stringify({ certs: [{ dsc: "Sample Reports Inc., root certificate" }, { dsc: "reports.example" }] }),
    getCertificateAuthenticationFields: () =>
      JSON.stringify({
        login_info: {
          msg: "New certificate",
          field: [
            { n: "user", dn: "User name" },
            { n: "code", dn: `Code of your letter (${CODE})`, tp: "numeric", pass: true },
          ],
        },
      }),
    getNewCertificate(fields) {
      const { user, code } = JSON.parse(fields);
      // The comparison is strict, so the code has to come as text. A refusal leaves an earlier
      // owner in place.
      if (!user || code !== CODE) return '{"message":"The name or the code is wrong."}';
      owner = user;
      // Only a login that lacks a certificate moves on; deleting the certificate later doesn't
      // turn this back.
      if (settings.login === "uncertified") settings.login = "accepted";
      return "{}";
    },
    isDPCEnabled: () => false,
    resetDPC: nothing,
  } satisfies Partial<MobileApp>;
}
