namespace Client;

/// <summary>How somebody sits on what carries them.</summary>
public enum Posture
{
    Standing,
    Sitting,
    Riding,
    Lying,
}
