namespace Client;

/// <summary>The riders' names, which are printed on the photos of a train ride.</summary>
public sealed class PhotoMask : PictureNames;
