namespace Platform;

/// <summary>The file that holds what a recogniser has learned.</summary>
/// <param name="Addresses">Where it can be had. What one country blocks, another address may give.</param>
/// <param name="Megabytes">How large it is, for the player to know.</param>
/// <param name="Sha1">What it must hash to, in hexadecimal digits.</param>
/// <param name="Path">Where it belongs on this machine. Others in the same folder serve as well.</param>
public sealed record AsrModel(string[] Addresses, int Megabytes, string Sha1, string Path);
