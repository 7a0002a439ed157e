namespace Client;

/// <summary>What is written over the pictures of a ride: who took part.</summary>
public sealed class PhotoMask : PictureNames;
