namespace Platform;

/// <summary>A file with data that speech recognition needs.</summary>
/// <param name="Addresses">The addresses from which the file can be downloaded. Some of them may be blocked in the player's
/// country.</param>
/// <param name="Megabytes">The size of the file, to show to the player.</param>
/// <param name="Sha1">The file's SHA-1 checksum, in hexadecimal digits.</param>
/// <param name="Path">Where to save the file.</param>
public sealed record AsrModel(string[] Addresses, int Megabytes, string Sha1, string Path);
