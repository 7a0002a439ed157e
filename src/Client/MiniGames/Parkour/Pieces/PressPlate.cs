namespace Client;

/// <summary>The plate of a switch. It moves down when a player steps on it, and up again afterwards.</summary>
public sealed class PressPlate : Component
{
    public Animator? animator;
    public SoundSource? triggerAudio;

    /// <param name="direction">1 to move the plate down, or -1 to move it up.</param>
    public void PlayPressAnimation(int direction)
    {
        if (animator is null || direction is not (1 or -1)) return;
        animator.Play(direction == 1 ? "Down" : "Up");
        if (direction == 1) triggerAudio?.Play();
    }
}
