namespace Client;

/// <summary>Writes the partners' names on the photo of a new couple.</summary>
public sealed class CpPhotoMask : PictureNames;
