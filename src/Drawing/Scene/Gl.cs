namespace Drawing;

/// <summary>Numbers of OpenGL that the window library has no names for.</summary>
internal static class Gl
{
    public const int Float = 0x1406;
    public const int UnsignedByte = 0x1401;

    /// <summary>
    /// The world is left-handed: its triangles run clockwise on the screen, which the graphics card takes for their back.
    /// </summary>
    public const int CullBacks = 0;

    public const int CullFronts = 1;

    public const int One = 1;
    public const int OneMinusSourceAlpha = 0x0303;
    public const int Add = 0x8006;
}
