namespace Client;

/// <summary>The names on the picture of a couple.</summary>
public sealed class CpPhotoMask : PictureNames;
