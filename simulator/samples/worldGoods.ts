/** Goods as the world calls them: marks above and below the line, names from right to left, and some without blanks. */
import type { Table } from "../reports/table";

/** A short name and a long one in each language. Those from right to left may have parts that run the other way. */
export const NAMES: Record<string, readonly string[]> = {
  English: ["Jugs", "Heavy-duty packing tape for large jigs"],
  "Tiếng Việt": ["Ổ KHÓA HUẾ", "BỘ DỤNG CỤ SỬA CHỮA ĐIỆN ẤM"],
  العربية: ["براغي M8 (x20)", "براغي طويلة من الفولاذ المقاوم للصدأ"],
  עברית: ["ברגים M8 (x20)", "ברגים ארוכים מפלדת אל-חלד לבנייה"],
  ไทย: ["น้ำ", "น้ำยาทำความสะอาดพื้นโรงงานอุตสาหกรรม"],
  ລາວ: ["ນ້ຳ", "ນ້ຳຢາທຳຄວາມສະອາດພື້ນໂຮງງານ"],
  မြန်မာ: ["ရေ", "ကြမ်းပြင်သန့်ရှင်းရေးဆေးရည်"],
  ខ្មែរ: ["ទឹក", "ទឹកសម្អាតកម្រាលឥដ្ឋរោងចក្រ"],
  हिन्दी: ["पेंच", "स्टेनलेस स्टील के लंबे पेंच और कीलें"],
};

const names = Object.entries(NAMES).flatMap(([language, all]) => all.map((name) => ({ language, name })));

export const worldGoods: Table = {
  rows: names.flatMap((row, at) =>
    Array.from({ length: 12 }, (_, month) => ({
      ...row,
      at,
      day: new Date(2026, month, 1).getTime(),
      count: 40 + ((at * 13 + month * 7) % 50),
    })),
  ),
  attributes: [
    { id: "language", name: "ภาษาที่ใช้", key: "language" },
    { id: "goods", name: "براغي وأدوات", key: "at", forms: [{ id: "name", name: "براغي وأدوات", source: "name" }] },
    { id: "month", name: "Month", key: "day", forms: [{ id: "first", name: "Month", source: "day", type: 8 }] },
  ],
  metrics: [
    { id: "count", name: "จำนวนที่นับได้", source: "count", format: "#,##0" },
    { id: "usual", name: "ẤM ĐIỆN", source: "count", total: "avg", format: "0.0" },
  ],
};
