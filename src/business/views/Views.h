#pragma once

// The pages of business income's payment. Each gives the id of a new view, or -1.
int ShowSKJN(); // by agreement
int ShowYHDJK(); // by a voucher at the bank
int ShowLSCX(); // what was paid
int ShowYLJK(); // on the page of UnionPay
int ShowSMJK(); // by a code for the phone
